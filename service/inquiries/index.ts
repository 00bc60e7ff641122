/*
 * Joins the visitors' and the operators' inquiry routes into one list.
 */
import { followUpRoutes } from './follow-up.ts'
import { receivingRoutes } from './receive.ts'

export const inquiryRoutes = [...receivingRoutes, ...followUpRoutes]
