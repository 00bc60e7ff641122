/*
 * Declares the requests for contracts and their attachments: path, permission, accepted input and
 * shape of the reply. Reading is open to the shared `readers`, while changing and removing need
 * permissions of their own. Adding or removing an attachment counts as an update of its contract,
 * in permission and in `act`.
 */
import { z } from 'zod'
import type { Done } from '../../account/api.ts'
import { endpoint, file, longBody, reply } from '../../endpoint.ts'
import { contractReaders as readers } from '../readers.ts'
import { ContractChange, ContractFilter, ContractPage, NewContractFile } from './inputs.ts'
import type { Contract, ContractAttachment, ContractDetail, ContractRow } from './records.ts'

/**
 * The figures needn't add up to `total`: contracts about to expire are also in force, and drafts
 * and terminated ones have no count here.
 */
export interface ContractCounts {
  total: number
  active: number
  /** In force, and over within 30 days. */
  expiring: number
  expired: number
}

export interface ContractList {
  contracts: ContractRow[]
  total: number
  /** Of all that match, not of the page. */
  counts: ContractCounts
}

/**
 * The paths of `export` and `expiring` also fit `/:id`, so keep them ahead of `one` for any router
 * that takes the first match. In `expiring`, `days` arrives as text and is coerced: left out it is
 * 30, and 3651 is refused.
 */
export const contractsApi = {
  /** The newest first. */
  list: endpoint('GET /api/contracts', readers, { query: ContractPage, reply: reply<ContractList>() }),
  export: endpoint('GET /api/contracts/export', readers, { query: ContractFilter, reply: file() }),
  /** In force and over within so many days: how many, and the nearest of them. */
  expiring: endpoint('GET /api/contracts/expiring', readers, {
    query: z.object({ days: z.coerce.number().int().min(0).max(3650).default(30) }),
    reply: reply<{ total: number; within_week: number; contracts: Contract[] }>(),
  }),
  one: endpoint('GET /api/contracts/:id', readers, { reply: reply<ContractDetail>() }),
  change: endpoint('PUT /api/contracts/:id', 'contracts:edit', {
    act: ['update', 'contract'],
    largestBody: longBody,
    body: ContractChange,
    reply: reply<Contract>(),
  }),
  remove: endpoint('DELETE /api/contracts/:id', 'contracts:delete', {
    act: ['delete', 'contract'],
    reply: reply<Done>(),
  }),
  attachments: endpoint('GET /api/contracts/:id/attachments', readers, {
    reply: reply<{ attachments: ContractAttachment[] }>(),
  }),
  attach: endpoint('POST /api/contracts/:id/attachments', 'contracts:edit', {
    act: ['update', 'contract'],
    body: NewContractFile,
    reply: reply<{ id: string }>(),
  }),
  detach: endpoint('DELETE /api/contracts/:id/attachments/:attachment', 'contracts:edit', {
    act: ['update', 'contract'],
    reply: reply<Done>(),
  }),
}
