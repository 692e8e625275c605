namespace Phone;
