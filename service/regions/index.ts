export { type Division, divisionDataVersion, divisionOfAddress, divisionOfCode, withoutPlace } from './divisions.ts'
export { regionRoutes } from './routes.ts'
