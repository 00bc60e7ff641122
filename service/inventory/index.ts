export { importStock, StockFile } from './import.ts'
export { inventoryRoutes } from './routes.ts'
export { inventoryTools } from './tools.ts'
