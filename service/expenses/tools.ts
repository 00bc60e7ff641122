/*
 * Lets the agent look up, draft, change and submit the expense claims of the person it works for.
 * The three writing tools go through the same stages: preview checks the input and returns the
 * payload, card puts that payload into labelled fields, and apply hands it to the write functions.
 * In between, a claim is a PlannedClaim, which names its categories as people do; toClaim turns
 * the names into ids just before a claim is stored. Files sent along are no part of the input:
 * preview finds them through the run and spreads them over the lines.
 */
import { eq } from 'drizzle-orm'
import { z } from 'zod'
import type { ExpenseClaimDetail } from '#domain/expenses/api.ts'
import { formatClaimAmount } from '#domain/expenses/claim.ts'
import { NewExpenseClaim, NewExpenseItem } from '#domain/expenses/inputs.ts'
import { ExpenseClaimStatuses, ExpenseClaimStatusLabels } from '#domain/expenses/statuses.ts'
import { sumOf, toCents, toDecimal } from '#domain/money.ts'
import {
  type AgentTool,
  changesOf,
  fieldsOf,
  invoiceNumbersOf,
  newestShown,
  papersOf,
  tool,
  type Words,
  type Working,
} from '../agent/index.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import type { Db } from '../core/database/database.ts'
import { fileNames } from '../core/files/files.ts'
import { refuse } from '../core/refusal.ts'
import { addCategories, categoryFinder, usualNames } from './categories.ts'
import { extractReceipt } from './claims-module.ts'
import { listClaims, readClaim, standsElsewhere } from './read-claims.ts'
import { claimAsked } from './spoken-claim.ts'
import { expenseClaims } from './tables.ts'
import type { Viewer } from './who-decides.ts'
import { changeClaim, createClaim, submitClaim } from './write-claims.ts'

const viewerOf = ({ db, member, userId, now }: Working): Viewer => ({ db, member, user: { id: userId }, now })

/** As people name it: the categories of a company may not be there yet. */
const PlannedItem = NewExpenseItem.pick({
  expense_date: true,
  amount: true,
  description: true,
  invoice_number: true,
  attachment_urls: true,
}).extend({ category: z.string('请选择费用类别').trim().min(1, '请选择费用类别').max(50) })
const PlannedClaim = NewExpenseClaim.extend({ items: z.array(PlannedItem).min(1, '请至少填写一项费用').max(100) })
type PlannedClaim = z.output<typeof PlannedClaim>

const categoryHint = `费用类别，从中选一个：${usualNames.join('、')}`
/**
 * A line is asked for without attachment_urls, since withPapers sets them later. The category gets
 * its hint here and not in PlannedItem, so the payload keeps the bare rule.
 */
const ItemInput = PlannedItem.omit({ attachment_urls: true }).extend({
  category: PlannedItem.shape.category.describe(categoryHint),
})
const ClaimInput = PlannedClaim.extend({ items: z.array(ItemInput).min(1, '请至少填写一项费用').max(100) })

/**
 * Takes a name that the company already has or one of the usual ones. A usual name may pass before
 * its category exists, because toClaim calls addCategories before it looks up the ids. The first
 * unknown name ends the check with a 422 that lists the usual names.
 */
async function checkCategoryNames(db: Db, { items }: { items: { category: string }[] }): Promise<void> {
  const categoryNamed = await categoryFinder(db)
  for (const { category } of items) {
    if (!categoryNamed(category) && !usualNames.includes(category))
      throw refuse(422, 'EXPENSE_CATEGORY_MISSING', `没有费用类别“${category}”，请选择：${usualNames.join('、')}`)
  }
}

interface Paper {
  url: string
  number: string | null | undefined
  place: number
}

/** Each with the line of its invoice, else where it was before. None gets lost. */
const withPapers = (items: z.output<typeof ItemInput>[], papers: readonly Paper[]): PlannedClaim['items'] => {
  // A paper whose number stands on a line goes to the first such line. Any other keeps its place,
  // cut to the last line: with two lines, a paper at place 4 without a number goes to Math.min(4,
  // 1), the second line. This needs at least one line, which the schemas demand; with none the
  // place would be -1 and the paper would match nothing.
  const itemPlace = ({ number, place }: Paper) => {
    const named = number ? items.findIndex((item) => item.invoice_number === number) : -1
    return named >= 0 ? named : Math.min(place, items.length - 1)
  }
  // Replaces whatever attachment_urls a line had, so papers to be kept must be among those passed
  // in. The Set drops a file that reaches the same line twice, as when a kept one is sent again.
  return items.map((item, position) => ({
    ...item,
    attachment_urls: [...new Set(papers.filter((paper) => itemPlace(paper) === position).map(({ url }) => url))],
  }))
}

/** What was sent along with the request. */
async function papersWith({ db, run, userId }: Working): Promise<Paper[]> {
  // Without a run there is nothing sent along, and the result is an empty list.
  const urls = run ? (await papersOf(db, run)).map(({ url }) => url) : []
  const numbers = await invoiceNumbersOf(db, userId, urls)
  // The place is the position among the files sent, so without a known number the first file falls
  // to the first line, the second to the second.
  return urls.map((url, place) => ({ url, number: numbers.get(url), place }))
}

/**
 * Builds the labels and formatters for a card. It takes several claims because an update shows old
 * and new side by side, and the file names of both have to be fetched before fileName can be used
 * synchronously.
 */
async function inWords(db: Db, claims: readonly PlannedClaim[]): Promise<Words<PlannedClaim & { total: string }>> {
  const currency = await bookCurrencyOf(db)
  // The way through cents gives the same text to the same amount, however its decimals were typed.
  const money = (amount: string) => formatClaimAmount(toDecimal(toCents(amount)), currency)
  const fileName = await fileNames(
    db,
    claims.flatMap(({ items }) => items.flatMap(({ attachment_urls: urls }) => urls)),
  )
  const ofItem: Words<PlannedClaim['items'][number]> = {
    expense_date: '日期',
    category: '费用类别',
    amount: ['金额', money],
    invoice_number: '发票号',
    description: '描述',
    attachment_urls: ['附件', (urls) => urls.map(fileName).join('、')],
  }
  return {
    title: '标题',
    department: '部门',
    total: ['合计', money],
    description: '说明',
    items: { label: '费用明细', words: ofItem },
  }
}

/**
 * Adds up in cents, not in decimals, so no fraction gets lost: 12.50 and 7.30 become 1250 + 730 =
 * 1980, written 19.80. The total is for the cards only; the stored one is worked out again when
 * the claim is written.
 */
const withTotal = (claim: PlannedClaim) => ({
  ...claim,
  total: toDecimal(sumOf(claim.items.map(({ amount }) => toCents(amount)))),
})

/**
 * Brings a stored claim into the shape of a planned one, with the category's name in place of its
 * id, so that both can be worded and compared alike.
 */
const plannedOf = ({ title, department, description, items }: ExpenseClaimDetail): PlannedClaim => ({
  title,
  department,
  description,
  items: items.map((item) => ({
    expense_date: item.expense_date,
    amount: item.amount,
    category: item.category_name,
    description: item.description,
    invoice_number: item.invoice_number,
    attachment_urls: item.attachment_urls,
  })),
})

async function toClaim({ db, member }: Viewer, { items, ...head }: PlannedClaim): Promise<NewExpenseClaim> {
  // Has to come before categoryFinder, which would otherwise look for a usual name among
  // categories that don't hold it yet.
  await addCategories(db, member.workspaceId)
  const categoryNamed = await categoryFinder(db)
  return {
    ...head,
    items: items.map(({ category, ...item }) => ({ ...item, category_id: categoryNamed(category)?.id ?? '' })),
  }
}

const queryOwn = tool({
  name: 'expense_claim.query_own',
  title: '查询本人报销单',
  description: '按状态查询当前用户自己的报销单，最新的在前',
  permission: 'expense:view',
  risk: 'read',
  input: z.object({ status: z.enum(ExpenseClaimStatuses).optional() }),
  asked: ({ sentence }) => {
    if (!sentence.has(/报销单?/)) return undefined
    sentence.has(/到哪一?步|进度|状态/)
    return { input: {} }
  },
  read: async ({ input, ...working }) => {
    // The claims are limited to the newest 20, while total is what newestShown sets against the
    // number of rows. isOwn comes after the input, so nothing in the input can override it.
    const { claims, total } = await listClaims(viewerOf(working), { ...input, limit: 20, offset: 0, isOwn: true })
    // The id goes into the data but not into the text: update and submit need it as claim_id,
    // while people go by the claim number.
    const rows = claims.map((claim) => ({
      id: claim.id,
      number: claim.claim_number,
      title: claim.title,
      amount: formatClaimAmount(claim.total_amount, claim.currency),
      status: ExpenseClaimStatusLabels[claim.status],
      ...(claim.reject_reason && { reject_reason: claim.reject_reason }),
    }))
    const lines = rows.map(({ number, title, amount, status }) => `- ${number} ${title}，${amount}，${status}`)
    const more = newestShown(rows.length, total, '张')
    // The plus binds before the ||, so the sentence about no claims appears only when both the
    // lines and the note on further ones are empty.
    return { data: { claims: rows, total }, text: lines.join('\n') + more || '没有符合条件的报销单。' }
  },
})

const create = tool({
  name: 'expense_claim.create',
  title: '填写报销单',
  description: '为当前用户填写一张报销单草稿。只填写用户说出或发票上写明的内容；随消息发送的文件自动作为附件。',
  permission: 'expense:create',
  risk: 'write',
  plan: 'create_expense_claim',
  input: ClaimInput,
  payload: PlannedClaim,
  asked: claimAsked,
  preview: async ({ input, ...working }) => {
    const { db } = working
    await checkCategoryNames(db, input)
    // From here on the input is a full PlannedClaim, with files on its lines; card and apply work
    // on this and don't look for papers again.
    const claim = { ...input, items: withPapers(input.items, await papersWith(working)) }
    return { input: claim }
  },
  card: async ({ db, input }) => ({
    title: '新建报销单草稿',
    fields: fieldsOf(await inWords(db, [input]), withTotal(input)),
  }),
  apply: async ({ input, ...working }) => {
    const viewer = viewerOf(working)
    const { id, claim_number } = await createClaim(viewer, await toClaim(viewer, input))
    return { claim_id: id, claim_number }
  },
})

/** Only the applicant's own drafts can be changed and submitted. Held, it stays as it was told. */
async function ownDraft(working: Working, id: string): Promise<ExpenseClaimDetail> {
  // Locks the row before it is read, so nobody can change the claim between the checks and the end
  // of the transaction that db runs in. The lock goes by id alone; whose claim it is and how it
  // stands is checked on what is read afterwards.
  await working.db.select({ id: expenseClaims.id }).from(expenseClaims).where(eq(expenseClaims.id, id)).for('update')
  const claim = await readClaim(viewerOf(working), id)
  if (claim.applicant_id !== working.userId) {
    throw refuse(403, 'EXPENSE_CLAIM_NOT_OWN', `报销单 ${claim.claim_number} 只能由申请人本人修改或提交`)
  }
  // Comes after the check of the applicant, so somebody else's claim is refused as such, whatever
  // its status.
  if (claim.status !== 'draft') throw standsElsewhere({ claimNumber: claim.claim_number, status: claim.status })
  return claim
}

const ClaimId = z.uuid('请先查询报销单并选择其中一张')

const update = tool({
  name: 'expense_claim.update',
  title: '修改报销单',
  description: '修改当前用户的一张报销单草稿，只填写要改的内容；修改费用明细时请给出全部明细。',
  permission: 'expense:create',
  risk: 'write',
  plan: 'update_expense_claim',
  input: ClaimInput.partial().extend({ claim_id: ClaimId }),
  payload: PlannedClaim.extend({ claim_id: ClaimId }),
  preview: async ({ input: { claim_id, items, ...head }, ...working }) => {
    const { db } = working
    const before = await ownDraft(working, claim_id)
    // Remembers for each stored file the invoice number and position of its line. New lines come
    // without files, so this is how the old ones find their way back: a file from the line with
    // invoice 123 follows that number even if the line has moved.
    const kept = before.items.flatMap(({ attachment_urls: urls, invoice_number: number }, place) =>
      urls.map((url) => ({ url, number, place })),
    )
    // Lines are replaced as a whole or not at all. Without new ones the stored lines run through
    // the same steps, so that papers sent along can still be added to them.
    const lines = items ?? plannedOf(before).items
    await checkCategoryNames(db, { items: lines })
    // A head field that is undefined or null keeps its stored value, so null can't be used to
    // clear one. The kept files stand before the new ones, and that order holds within each line.
    const claim = {
      title: head.title ?? before.title,
      description: head.description ?? before.description,
      department: head.department ?? before.department,
      items: withPapers(lines, [...kept, ...(await papersWith(working))]),
    }
    return { input: { claim_id, ...claim }, subjects: [`expense claim ${claim_id}`] }
  },
  card: async ({ input: { claim_id, ...claim }, ...working }) => {
    // Reads the draft again instead of relying on preview: the claim may have been submitted or
    // changed since, and the differences should be against how it stands now.
    const before = await ownDraft(working, claim_id)
    const known = plannedOf(before)
    const words = await inWords(working.db, [known, claim])
    return {
      title: `修改报销单 ${before.claim_number} ${before.title}`,
      fields: changesOf(words, withTotal(claim), withTotal(known)),
    }
  },
  apply: async ({ input: { claim_id, ...claim }, ...working }) => {
    const viewer = viewerOf(working)
    // The ownership and draft status are not checked by this tool's ownDraft here; changeClaim has
    // the same conditions in its own update.
    const { claim_number } = await changeClaim(viewer, claim_id, await toClaim(viewer, claim))
    return { claim_id, claim_number }
  },
})

const submit = tool({
  name: 'expense_claim.submit',
  title: '提交报销单',
  description: '把当前用户的一张报销单草稿提交审核',
  permission: 'expense:create',
  risk: 'write',
  plan: 'submit_expense_claim',
  input: z.object({ claim_id: ClaimId }),
  payload: z.object({ claim_id: ClaimId }),
  preview: async ({ input, ...working }) => {
    // Called only for its refusals; the payload is the bare id, and the card reads the contents
    // afresh.
    await ownDraft(working, input.claim_id)
    return { input, subjects: [`expense claim ${input.claim_id}`] }
  },
  card: async ({ input, ...working }) => {
    const draft = await ownDraft(working, input.claim_id)
    const claim = plannedOf(draft)
    return {
      title: `提交报销单 ${draft.claim_number} 审核`,
      fields: fieldsOf(await inWords(working.db, [claim]), withTotal(claim)),
    }
  },
  apply: async ({ input: { claim_id }, ...working }) => {
    // Submits the claim as it is stored at this moment, since the payload carries no contents.
    // submitClaim itself refuses one that is no longer an own draft.
    const { claim_number } = await submitClaim(viewerOf(working), claim_id)
    return { claim_id, claim_number }
  },
})

export const expenseTools: AgentTool[] = [extractReceipt, queryOwn, create, update, submit]
