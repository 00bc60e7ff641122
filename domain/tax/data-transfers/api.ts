/*
 * Declares the requests for cross-border data transfers, with the types of what they return. Each
 * endpoint ties a route to a permission, the schema of its body where it has one, and the type of
 * its reply. The bodies of creation and export come from the inputs module, so their rules are
 * kept there.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import type { PartyPlace } from '../related-parties/labels.ts'
import { NewDataTransfer, TransferExport } from './inputs.ts'

export type DataTransferStatus = 'draft' | 'reviewed' | 'approved'

export interface DataTransfer {
  id: string
  origin_jurisdiction: PartyPlace
  destination_jurisdiction: PartyPlace
  recipient_name: string
  purpose: string
  data_categories: string[]
  legal_basis_reference: string
  minimization_note: string
  status: DataTransferStatus
  /** Whether it is the present member who may take the next step. */
  can_review: boolean
  can_approve: boolean
}

/**
 * Review and approval take all they need from the id in the path. Zod drops unknown keys here
 * instead of refusing them.
 */
const Nothing = z.object({})

export const dataTransfersApi = {
  list: endpoint('GET /api/cross-border-data-transfers', 'crossborder:view', {
    mostRows: 10_000,
    reply: reply<{ data_transfers: DataTransfer[] }>(),
  }),
  create: endpoint('POST /api/cross-border-data-transfers', 'crossborder:create', {
    act: ['create', 'data_transfer'],
    body: NewDataTransfer,
    reply: reply<{ id: string }>(),
  }),
  review: endpoint('POST /api/cross-border-data-transfers/:id/review', 'crossborder:review', {
    act: ['submit_review', 'data_transfer'],
    body: Nothing,
    reply: reply<{ status: DataTransferStatus }>(),
  }),
  approve: endpoint('POST /api/cross-border-data-transfers/:id/approve', 'crossborder:approve', {
    act: ['approve', 'data_transfer'],
    body: Nothing,
    reply: reply<{ status: DataTransferStatus }>(),
  }),
  /** The index itself goes into the audit log, where it can be read again. */
  export: endpoint('POST /api/cross-border-data-transfers/:id/export', 'crossborder:export', {
    act: ['export', 'data_transfer'],
    body: TransferExport,
    reply: reply<{ index_sha256: string }>(),
  }),
}
