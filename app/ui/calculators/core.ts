// What the calculators reckon with.
