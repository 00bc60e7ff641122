export { importStock, StockFile } from './import.ts'
export { inventoryRoutes } from './routes.ts'
