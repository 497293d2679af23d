// For scripts whose texts come with all others in `translations`.
