export { type Division, divisionDataVersion, divisionOfAddress, divisionOfCode } from './divisions.ts'
export { regionRoutes } from './routes.ts'
