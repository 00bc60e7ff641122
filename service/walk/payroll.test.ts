/*
 * Hands the payroll endpoints to `walk` for its refusals.
 */
import { parts } from '../routes.ts'
import { walk } from './walk.ts'

walk(parts.payroll)
