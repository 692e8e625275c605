-- What every game's scripts find before their own first line runs.
require "Vectors"
require "Quaternion"
require "Color"
require "Integers"
require "Beats"
require "Routines"
