import * as database from 'fake-indexeddb'

// The package's own `auto` does this but once for all files that a process runs, each of which is left without.
Object.assign(globalThis, database)
