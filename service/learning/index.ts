import './suggestions.ts'

export { learnFrom, learnText, unlearn } from './cases.ts'
export { learningTools } from './history.ts'
export { learnFromBooks } from './job.ts'
export { learningRoutes } from './routes.ts'
