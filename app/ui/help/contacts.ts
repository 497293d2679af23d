// How to reach the maker.
