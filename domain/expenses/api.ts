/*
 * Sets out the HTTP contract of expense claims and their categories: each route with its
 * permission, its name in the audit log, the schema of what is sent and the type of the answer.
 * The calls to `endpoint` send nothing; they build descriptions that carry these types. What
 * people send is checked by the schemas of `inputs.ts`, while the shapes of answers are plain
 * types. Create, update and each step of a claim answer with the whole claim, so a caller can
 * replace what it holds without asking again.
 */
import { z } from 'zod'
import type { Done } from '../account/api.ts'
import { endpoint, longBody, reply } from '../endpoint.ts'
import { PageSize } from '../inputs.ts'
import { isRecord, recordOf } from '../records.ts'
import { ExpensePayment, NewExpenseClaim, type NewExpenseItem } from './inputs.ts'
import { type ApprovalAction, type ExpenseClaimStatus, ExpenseClaimStatuses } from './statuses.ts'

export interface ExpenseCategory {
  id: string
  name: string
  display_name: string
}

/**
 * Builds on the parsed line, not the typed one: a description that was left out is null here, and
 * a missing list of attachments is empty.
 */
export interface ExpenseClaimItem extends NewExpenseItem {
  id: string
  category_name: string
}

/**
 * `action` can also be `comment`, which has no entry in `ClaimDecisions`; labels and tones for all
 * of them are in `ApprovalActions`.
 */
export interface ExpenseApprovalRecord {
  id: string
  action: ApprovalAction
  approver_name: string | null
  approver_email: string | null
  comment: string | null
  created_at: string
}

export interface ExpenseClaim {
  id: string
  claim_number: string
  title: string
  description: string | null
  department: string | null
  applicant_id: string
  applicant_name: string | null
  applicant_email: string | null
  /**
   * Money travels as text. Parse it before adding: '12.50' + '3.00' would give '12.503.00'.
   */
  total_amount: string
  currency: string
  status: ExpenseClaimStatus
  reject_reason: string | null
  /** Whether whoever asks may take the claim's next step as an approver: decide on it, or pay it. */
  can_decide: boolean
  created_at: string
  submitted_at: string | null
  approved_at: string | null
  reimbursed_at: string | null
  /** The voucher that paid it, while that stands. */
  journal_entry_id: string | null
}

/**
 * The list answers with `ExpenseClaim` alone, so lines and history have to be fetched through
 * `one`.
 */
export interface ExpenseClaimDetail extends ExpenseClaim {
  items: ExpenseClaimItem[]
  approval_records: ExpenseApprovalRecord[]
}

const claim = reply<ExpenseClaimDetail>()

export type SeenDraft = Pick<ExpenseClaimDetail, 'title' | 'description' | 'department' | 'items'>
/**
 * The check goes no deeper than `items` being a list of records: `{ items: [{}] }` passes, `{
 * items: 'x' }` is refused with the request to reload. Code that compares the draft can't rely on
 * the other fields having their declared types.
 */
const SeenDraft = z.custom<SeenDraft>((sent) => {
  const { items } = recordOf(sent)
  return Array.isArray(items) && items.every(isRecord)
}, '请刷新后重试')

/**
 * Each write names its `act`, because `endpoint` doesn't compile for a route other than GET
 * without it or `isLogged: false`. Create and update raise the body limit from the usual 128 KB to
 * 2048 KB, as one claim may hold 100 lines with their invoice fields.
 */
export const expenseClaimsApi = {
  /** The newest first. With `own`, or without the right to decide on claims or to see vouchers, people get their own. */
  list: endpoint('GET /api/expense-claims', 'expense:view', {
    query: z.object({
      status: z.enum(ExpenseClaimStatuses).optional(),
      own: z.literal('true').optional(),
      limit: PageSize(100, 50),
      offset: z.coerce.number().int().min(0).default(0),
    }),
    reply: reply<{ claims: ExpenseClaim[]; total: number }>(),
  }),
  one: endpoint('GET /api/expense-claims/:id', 'expense:view', { reply: claim }),
  create: endpoint('POST /api/expense-claims', 'expense:create', {
    act: ['create', 'expense_claim'],
    largestBody: longBody,
    body: NewExpenseClaim,
    reply: claim,
  }),
  /** One's own draft. */
  update: endpoint('PUT /api/expense-claims/:id', 'expense:create', {
    act: ['update', 'expense_claim'],
    /** With the draft as it was read, what another window has saved meanwhile isn't overwritten. */
    largestBody: longBody,
    body: NewExpenseClaim.extend({ seen: SeenDraft.optional() }),
    reply: claim,
  }),
  submit: endpoint('POST /api/expense-claims/:id/submit', 'expense:create', {
    act: ['submit_review', 'expense_claim'],
    reply: claim,
  }),
  remove: endpoint('DELETE /api/expense-claims/:id', 'expense:create', {
    act: ['delete', 'expense_claim'],
    reply: reply<Done>(),
  }),
  approve: endpoint('POST /api/expense-claims/:id/approve', 'expense:approve', {
    act: ['approve', 'expense_claim'],
    body: z.object({ comment: z.string().trim().max(500, '审批意见最多500个字符').optional() }),
    reply: claim,
  }),
  reject: endpoint('POST /api/expense-claims/:id/reject', 'expense:approve', {
    act: ['reject', 'expense_claim'],
    body: z.object({
      reason: z.string('请输入驳回原因').trim().min(1, '请输入驳回原因').max(500, '驳回原因最多500个字符'),
    }),
    reply: claim,
  }),
  /** Takes the right to make vouchers, too. */
  reimburse: endpoint('POST /api/expense-claims/:id/reimburse', 'expense:approve', {
    act: ['reimburse', 'expense_claim'],
    body: ExpensePayment.optional(),
    reply: claim,
  }),
}

/**
 * Both routes answer in the same shape, so a screen can show the result of `initialize` without
 * listing again.
 */
export const expenseCategoriesApi = {
  list: endpoint('GET /api/expense-categories', 'expense:view', {
    reply: reply<{ categories: ExpenseCategory[] }>(),
  }),
  /** Adds the usual ones that are missing. */
  initialize: endpoint('POST /api/expense-categories/initialize', 'expense:create', {
    act: ['create', 'expense_category'],
    reply: reply<{ categories: ExpenseCategory[] }>(),
  }),
}
