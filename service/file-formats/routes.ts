/*
 * Serves the route for reading uploaded tables: `readTable` gets the file's path, the API's row
 * limit and whose turn it takes.
 */
import { tableFilesApi } from '#domain/table-files/api.ts'
import { receivedFile } from '../core/http/receive-form.ts'
import { apart, serve } from '../core/http/serve.ts'
import { whoseOf } from '../core/http/whose.ts'
import { readTable } from './read-table.ts'

export const tableFileRoutes = serve(tableFilesApi, {
  read: apart((call) => readTable(receivedFile(call.body).path, tableFilesApi.read.mostRows, whoseOf(call))),
})
