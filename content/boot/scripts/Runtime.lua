-- Loads what every game's scripts can use before their own first line runs.
require "Vectors"
require "Quaternion"
require "Color"
require "Integers"
require "Beats"
require "Routines"
