import { tableFilesApi } from '#domain/table-files/api.ts'
import { receivedFile } from '../core/http/receive-form.ts'
import { apart, serve } from '../core/http/serve.ts'
import { readTable } from './read-table.ts'

export const tableFileRoutes = serve(tableFilesApi, {
  read: apart(({ body, user }) => readTable(receivedFile(body).path, tableFilesApi.read.mostRows, { userId: user.id })),
})
