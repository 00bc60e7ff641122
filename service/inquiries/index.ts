import { followUpRoutes } from './follow-up.ts'
import { receivingRoutes } from './receive.ts'

export { mailOfInquiries } from './tell-operators.ts'

export const inquiryRoutes = [...receivingRoutes, ...followUpRoutes]
