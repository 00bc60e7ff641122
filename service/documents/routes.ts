/*
 * Takes an uploaded table file and returns its first rows, as many as the API allows.
 */
import { tableFiles } from '#domain/table-files/api.ts'
import { receivedFile } from '../core/http/receive-form.ts'
import { apart, serve } from '../core/http/serve.ts'
import { readTable } from './read-table.ts'

export const tableFileRoutes = serve(tableFiles, {
  read: apart(({ body }) => readTable(receivedFile(body).path, tableFiles.read.mostRows)),
})
