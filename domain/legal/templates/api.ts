/*
 * Declares the calls that list templates and clauses, check filled-in values and generate a
 * contract. Checking and generating share one schema for the values, so both take the same input.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import type { ContractClause, ContractTemplate, ContractValidationResult, GeneratedContract } from './template.ts'

/**
 * The message is for a template that is missing or no string. Values may be null for a field left
 * empty; without any, the record is empty.
 */
const Filled = z.object({
  template_id: z.string('请选择合同模板').max(100),
  variables: z
    .record(z.string().max(100), z.union([z.string().max(2000), z.number(), z.boolean(), z.null()]))
    .default({}),
})

/**
 * Only generating takes clauses to add, at most 100 and none by default.
 */
export const contractTemplatesApi = {
  list: endpoint('GET /api/contract-templates', 'contracts:view', { reply: reply<ContractTemplate[]>() }),
  clauses: endpoint('GET /api/contract-clauses', 'contracts:view', {
    query: z.object({ clause_type: z.string().max(100).optional(), contract_type: z.string().max(100).optional() }),
    reply: reply<ContractClause[]>(),
  }),
  validate: endpoint('POST /api/contracts/validate', 'contracts:view', {
    body: Filled,
    isLogged: false,
    reply: reply<ContractValidationResult>(),
  }),
  generate: endpoint('POST /api/contracts/generate', 'contracts:view', {
    body: Filled.extend({ clause_ids: z.array(z.string().max(100)).max(100).default([]) }),
    isLogged: false,
    reply: reply<GeneratedContract>(),
  }),
}
