import './suggestions.ts'

export { anonymise } from './anonymise.ts'
export { learnFrom, learnText, unlearn } from './cases.ts'
export { learningTools } from './history.ts'
export { learnFromBooks } from './job.ts'
export { namesIn } from './known-names.ts'
export { learningRoutes } from './routes.ts'
