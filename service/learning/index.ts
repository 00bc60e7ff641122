import './habits/suggestions.ts'

export { learnFrom, learnText, unlearn } from './cases/cases.ts'
export { learningTools } from './cases/history.ts'
export { learnFromBooks } from './job.ts'
export { hideNames } from './names/known-names.ts'
export { learningRoutes } from './routes.ts'
