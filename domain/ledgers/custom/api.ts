/*
 * Sets out what is sent and answered when user-defined ledgers are listed, opened, traced through
 * their versions or previewed. A view carries a copy of its latest version, while templates and
 * versions bring definitions of their own. All the endpoints here ask for the same permission, and
 * the preview is the one that takes a whole definition in its body.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { PageNumber, PageSize } from '../../inputs.ts'
import { type ComponentType, CustomLedgerDefinition } from './definition.ts'

export type CustomLedgerStatus = 'draft' | 'published' | 'archived'

/** What a view holds stands in its versions; the list brings the latest of each along. */
export interface CustomLedgerView {
  id: string
  name: string
  /**
   * This and the two fields below can be null, so a reader has to test the definition before using
   * it, as formFor does.
   */
  latest_version: number | null
  latest_status: CustomLedgerStatus | null
  latest_definition: CustomLedgerDefinition | null
}

export interface CustomLedgerVersion {
  version: number
  status: CustomLedgerStatus
  definition: CustomLedgerDefinition
  created_at: string
}

export interface CustomLedgerTemplate {
  id: string
  name: string
  definition: CustomLedgerDefinition
}

export interface CustomLedgerMetricValue {
  id: string
  label?: string
  /** Null where it can't be computed; a gap says why. */
  value?: string | number | null
  formattedValue?: string
}

export interface CustomLedgerGap {
  code: string
  component?: string
  message?: string
}

/** Amounts come as they are to be read. */
export interface CustomLedgerRow {
  account_code?: string
  account_name?: string
  description?: string
  entry_number?: string
  account?: string
  balance?: string
  debit?: string
  credit?: string
}

export interface CustomLedgerSource {
  source: string
  label?: string
  supported?: boolean
  matchedRows?: number
  rowCount?: number
}

/**
 * Components and rows are required; the rest can be left out. Metric values have a place both
 * within a component and beside the components, so a reader has to allow for either.
 */
export interface CustomLedgerPreviewResult {
  view?: { name?: string }
  components: {
    id: string
    type: ComponentType
    title?: string
    metricIds?: string[]
    metrics?: CustomLedgerMetricValue[]
  }[]
  rows: CustomLedgerRow[]
  metrics?: CustomLedgerMetricValue[]
  gaps?: CustomLedgerGap[]
  sourceCoverage?: CustomLedgerSource[]
}

/** The list comes whole, so there are no more than this. */
export const mostCustomLedgers = 500

const mayView = 'ledger_views:view'

/**
 * The preview is given a definition and no view id, so what stands in the editor can be tried
 * before it is saved.
 */
export const customLedgersApi = {
  list: endpoint('GET /api/custom-ledger-views', mayView, { reply: reply<{ views: CustomLedgerView[] }>() }),
  catalog: endpoint('GET /api/custom-ledger-views/catalog/definitions', mayView, {
    reply: reply<{ templates: CustomLedgerTemplate[] }>(),
  }),
  one: endpoint('GET /api/custom-ledger-views/:id', mayView, { reply: reply<{ view: CustomLedgerView }>() }),
  /** The latest first. */
  versions: endpoint('GET /api/custom-ledger-views/:id/versions', mayView, {
    query: z.object({ page: PageNumber, page_size: PageSize(100, 20) }),
    reply: reply<{ versions: CustomLedgerVersion[] }>(),
  }),
  preview: endpoint('POST /api/custom-ledger-views/preview', mayView, {
    isLogged: false,
    body: z.object({ view: CustomLedgerDefinition }),
    reply: reply<CustomLedgerPreviewResult>(),
  }),
}
