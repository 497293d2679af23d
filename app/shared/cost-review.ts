// Costs that may have been entered twice.
