/*
 * Turns a draft into the batch that is checked and booked: entries are grouped, each group becomes
 * one item, and its fields and lines are combined. Booked entries are left out on the way. The
 * first group found incomplete stops the build with an `IncompleteDraft`, so a batch is returned
 * whole or not at all.
 */
import type { VoucherLineProposal } from '../conversations/records.ts'
import type { BookkeepingDraftSession, DraftEntry } from './drafts.ts'
import { missingVoucherFields, type VoucherField } from './slots.ts'

interface DraftBatchItem {
  id: string
  sourceEntryIds: string[]
  input: {
    entryDate: string
    description: string
    attachmentCount: number
    attachmentUrls?: string[]
    lines: object[]
  }
}

/** What the service checks, and books once it is confirmed. */
export interface DraftBatch {
  draftSessionId: string
  strategy: string
  items: DraftBatchItem[]
}

export class IncompleteDraft extends Error {
  constructor(
    readonly entryId: string,
    readonly fieldId: VoucherField,
    place: number,
  ) {
    super(`凭证 ${place} 仍有必填信息未完成`)
  }
}

export function buildDraftBatch({ id, entries, mergeProposal }: BookkeepingDraftSession): DraftBatch {
  const merged = entries.filter((entry) => mergeProposal?.sourceEntryIds.includes(entry.id))
  // The merged group takes the place of its first entry and its other members drop out: with a and
  // c merged, [a, b, c] becomes [[a, c], [b]].
  const groups = entries.flatMap((entry) =>
    merged.includes(entry) ? (entry === merged[0] ? [merged] : []) : [[entry]],
  )
  return {
    draftSessionId: id,
    strategy: mergeProposal?.strategy ?? 'separate',
    items: groups.flatMap((group, index) => {
      // Groups are numbered before booked ones drop out, so with a booked and b incomplete the
      // error still says 凭证 2.
      const open = group.filter(({ entryNumber }) => !entryNumber)
      return open.length > 0 ? itemOf(open, index + 1, group === merged ? mergeProposal?.id : undefined) : []
    }),
  }
}

function itemOf(group: readonly DraftEntry[], place: number, id = group[0]?.id ?? ''): DraftBatchItem {
  const heads = group.map(({ fields }) => fields)
  // The date comes from the first entry alone. Blank descriptions are skipped, so ' ' and '快递费'
  // give '快递费' without a separator.
  const voucher = {
    entryDate: heads[0]?.entryDate.value ?? '',
    description: heads
      .map(({ description }) => description.value?.trim())
      .filter(Boolean)
      .join('；'),
  }
  // A missing count has to be caught here, since the sum below reads it as 0; a count of 0 passes
  // as given.
  const uncounted = group.find(({ fields }) => fields.attachmentCount.value === undefined)
  const [missing] = missingVoucherFields({ ...voucher, ...(!uncounted && { attachmentCount: 0 }) })
  if (missing) throw new IncompleteDraft((uncounted ?? group[0])?.id ?? '', missing, place)
  const attachmentUrls = group.flatMap(({ originalVoucher }) => originalVoucher.attachmentUrls ?? [])
  return {
    id,
    sourceEntryIds: group.map((entry) => entry.id),
    input: {
      ...voucher,
      attachmentCount: heads.reduce((sum, { attachmentCount }) => sum + (attachmentCount.value ?? 0), 0),
      ...(attachmentUrls.length > 0 && { attachmentUrls }),
      lines: group.flatMap(({ originalEntries }) => originalEntries).map(inputLine),
    },
  }
}

const inputLine = (line: VoucherLineProposal) => ({
  accountId: line.account_id ?? line.account_code,
  accountCode: line.account_code,
  accountName: line.account_name ?? line.account_code,
  debitAmount: line.debit_amount,
  creditAmount: line.credit_amount,
  ...(line.description && { description: line.description }),
})
