/*
 * Connects the data transfer endpoints to their functions. The list is wrapped in an object under
 * data_transfers, and the steps take the transfer's id from the path.
 */
import { dataTransfersApi } from '#domain/tax/data-transfers/api.ts'
import { serve } from '../../core/http/serve.ts'
import { exportIndex } from './export-index.ts'
import { approveTransfer, reviewTransfer } from './steps.ts'
import { createTransfer, listTransfers } from './transfers.ts'

export const dataTransferRoutes = serve(dataTransfersApi, {
  list: async (call) => ({ data_transfers: await listTransfers(call) }),
  create: (call) => createTransfer(call, call.body),
  review: (call) => reviewTransfer(call, call.params.id),
  approve: (call) => approveTransfer(call, call.params.id),
  export: exportIndex,
})
