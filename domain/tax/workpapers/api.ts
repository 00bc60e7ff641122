/*
 * Declares the HTTP contract of the Hong Kong and Macau tax workpapers: paths, permissions,
 * request bodies and reply types. The bodies are the schemas of `inputs.ts`, and the stored types
 * extend the output of those same schemas, so a field added there shows up in the replies as well.
 * Lists return bare workpapers, while `one` adds what a reviewer needs on top. Reading asks for
 * `tax:view`, and whatever creates, registers or exports asks for `tax:workpapers`.
 */
import type { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { NewHkEvidence, NewHkWorkpaper, NewMoEvidence, NewMoWorkpaper, type NewWorkpaperEvidence } from './inputs.ts'
import type { IxbrlReadiness } from './readiness.ts'

/**
 * Serves both jurisdictions, because their evidence schemas differ only in which roles they
 * accept, not in shape.
 */
export interface WorkpaperEvidence extends NewWorkpaperEvidence {
  id: string
}

/** What leaves the books for a reviewer: nothing that tells where a document lies. */
type EvidenceHash = Pick<WorkpaperEvidence, 'evidence_role' | 'content_sha256' | 'retention_until'>

interface Kept {
  id: string
  workpaper_currency: string
  status: string
  /** Tells two for one year apart: nobody can correct one that is under review. */
  created_at: string
}

export interface HkProfitsTaxWorkpaper extends Kept, z.output<typeof NewHkWorkpaper> {
  rule_version: string
}
/**
 * Only the reply for a single workpaper carries evidence and readiness, so code that works from
 * the list can't count on them.
 */
interface HkProfitsTaxReview extends HkProfitsTaxWorkpaper {
  evidence: WorkpaperEvidence[]
  ixbrl_readiness: IxbrlReadiness
}

export interface MoComplementaryTaxWorkpaper extends Kept, z.output<typeof NewMoWorkpaper> {
  annual_rule_version: string
}
/**
 * Macau answers with the roles still missing, where Hong Kong answers with a status and reasons.
 */
interface MoComplementaryTaxReview extends MoComplementaryTaxWorkpaper {
  checklist: { missing_evidence_roles: string[] }
}

export const hkProfitsTaxWorkpapersApi = {
  list: endpoint('GET /api/hk-profits-tax-workpapers', 'tax:view', {
    reply: reply<{ workpapers: HkProfitsTaxWorkpaper[] }>(),
  }),
  one: endpoint('GET /api/hk-profits-tax-workpapers/:id', 'tax:view', { reply: reply<HkProfitsTaxReview>() }),
  create: endpoint('POST /api/hk-profits-tax-workpapers', 'tax:workpapers', {
    act: ['create', 'tax_workpaper'],
    body: NewHkWorkpaper,
    reply: reply<HkProfitsTaxWorkpaper>(),
  }),
  registerEvidence: endpoint('POST /api/hk-profits-tax-workpapers/:id/evidence', 'tax:workpapers', {
    act: ['update', 'tax_workpaper'],
    body: NewHkEvidence,
    reply: reply<WorkpaperEvidence>(),
  }),
  exportIndex: endpoint('POST /api/hk-profits-tax-workpapers/:id/export-index', 'tax:workpapers', {
    act: ['export', 'tax_workpaper'],
    reply: reply<{ evidence: EvidenceHash[] }>(),
  }),
}

/**
 * Runs parallel to the Hong Kong endpoints, except that there is no `exportIndex` here.
 */
export const moComplementaryTaxWorkpapersApi = {
  list: endpoint('GET /api/mo-complementary-tax-workpapers', 'tax:view', {
    reply: reply<{ workpapers: MoComplementaryTaxWorkpaper[] }>(),
  }),
  one: endpoint('GET /api/mo-complementary-tax-workpapers/:id', 'tax:view', {
    reply: reply<MoComplementaryTaxReview>(),
  }),
  create: endpoint('POST /api/mo-complementary-tax-workpapers', 'tax:workpapers', {
    act: ['create', 'tax_workpaper'],
    body: NewMoWorkpaper,
    reply: reply<MoComplementaryTaxWorkpaper>(),
  }),
  registerEvidence: endpoint('POST /api/mo-complementary-tax-workpapers/:id/evidence', 'tax:workpapers', {
    act: ['update', 'tax_workpaper'],
    body: NewMoEvidence,
    reply: reply<WorkpaperEvidence>(),
  }),
}
