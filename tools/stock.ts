/*
 * Reads a JSON file named on the command line, checks it against StockFile and imports it into one
 * workspace within a single transact call. Missing arguments, an unreadable file or a failed check
 * end the process with code 1 before the database is opened.
 */
import { readFileSync } from 'node:fs'
import { prettifyError } from 'zod'
import { readSettings } from '#service/core/settings.ts'
import { importStock, StockFile } from '#service/inventory/index.ts'
import { openProductDatabase } from './product-database.ts'

const [workspaceId, path] = process.argv.slice(2)
if (!workspaceId || !path) {
  console.log(`npm run stock -- workspace-id file.json

Gives a company locations, goods and orders to ship, as the file lists them:
{
  "locations": ["上海仓"],
  "items": [{ "sku": "CUP-01", "title": "保温杯",
    "stock": [{ "location": "上海仓", "quantity": 120, "incoming": 30, "unit_cost": "41.5" }] }],
  "orders": [{ "number": "SO-1001", "lines": [{ "sku": "CUP-01", "quantity": 3, "variant": "白色" }] }]
}
What the company already has stays as it is.`)
  process.exit(1)
}

const file = StockFile.safeParse(readJson(path))
if (!file.success) {
  console.log(prettifyError(file.error))
  process.exit(1)
}
const database = await openProductDatabase(readSettings(process.env))
try {
  await database.transact({ workspaceId }, (db) => importStock(db, workspaceId, file.data))
  console.log(`${file.data.items.length} items and ${file.data.orders.length} orders are there`)
} finally {
  // Runs also when the import throws; the error still goes on from here.
  await database.close()
}

/**
 * Gives back unknown, so that the content can't be used before StockFile has checked it.
 */
function readJson(path: string): unknown {
  try {
    return JSON.parse(readFileSync(path, 'utf8'))
  } catch (error) {
    console.log(`${path} can't be read: ${error instanceof Error ? error.message : error}`)
    process.exit(1)
  }
}
