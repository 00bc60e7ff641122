/*
 * Tries the refusals of `walk` on the legal endpoints.
 */
import { parts } from '../routes.ts'
import { walk } from './walk.ts'

await walk(parts.legal)
