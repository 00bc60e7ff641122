export { searchRoutes } from './routes.ts'
export { type Searchable, scoreOf } from './searchable.ts'
