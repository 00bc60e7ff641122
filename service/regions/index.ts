export {
  type Division,
  divisionDataVersion,
  divisionNamed,
  divisionNamedIn,
  divisionOfAddress,
  divisionOfCode,
  withoutPlace,
} from './divisions.ts'
export { regionRoutes } from './routes.ts'
