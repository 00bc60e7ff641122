import './learning-cases.ts'

export { learningRoutes } from './routes.ts'
