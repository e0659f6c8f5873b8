-- Nobody fights now: bands above and below, as in a film.
return {}
