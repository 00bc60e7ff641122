/*
 * Runs buildAll by itself and ends once it is done.
 */
import { buildAll } from './first-start.ts'

await buildAll()
