/** Whoever runs single files learns soon that something isn't there; a whole run keeps its machine too busy for that. */
export const isWholeRun = !!(process.env.WHOLE_RUN || process.env.CI)

/** How long a test waits for what it expects, in milliseconds. */
export const patience = isWholeRun ? 60_000 : 5000
