export { searchRoutes } from './routes.ts'
export { contains, type Searchable, scoreOf, startsWith } from './searchable.ts'
