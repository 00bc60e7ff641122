/*
 * Offers the register of cross-border data transfers to the agent: querying, registering,
 * reviewing and approving. Registration checks the origin in its preview. For the two later steps
 * the preview merely names the transfer, and the card loads it with the same check as the step, so
 * a wrong status or person is refused before the user confirms. Apply then rebuilds the caller
 * that the step functions expect.
 */
import { z } from 'zod'
import { labelIn } from '#domain/options.ts'
import { dataTransfersApi } from '#domain/tax/data-transfers/api.ts'
import { NewDataTransfer } from '#domain/tax/data-transfers/inputs.ts'
import { complianceStatusLabel, PartyPlaces } from '#domain/tax/related-parties/labels.ts'
import { type AgentTool, fieldsOf, newestShown, tool, type Words } from '../../agent/index.ts'
import { companyAbroad } from '../related-parties/company.ts'
import { approveTransfer, reviewTransfer, type TransferRow, transferToApprove, transferToReview } from './steps.ts'
import { checkOrigin, createTransfer, listTransfers, transferAsTyped } from './transfers.ts'

/**
 * The most transfers that one answer lists; the total is reported beside them.
 */
const shown = 30
const placeOf = labelIn(PartyPlaces, '')

/**
 * Labels for the cards, shared by registration and the later steps. An entry with a function also
 * turns the stored value into words, such as a place code into its name.
 */
const words: Words<z.output<typeof NewDataTransfer>> = {
  recipient_name: '接收方',
  origin_jurisdiction: ['来源地', placeOf],
  destination_jurisdiction: ['目的地', placeOf],
  purpose: '目的',
  data_categories: ['数据类别', (categories) => categories.join('、')],
  legal_basis_reference: '依据记录',
  minimization_note: '最小化说明',
}

const query = tool({
  name: 'cross_border_transfers.query',
  title: '查询跨境数据传输',
  description: '查询跨境数据传输台账：接收方、目的、数据类别和复核、批准情况，最新的在前',
  permission: dataTransfersApi.list.access,
  risk: 'read',
  input: z.object({}),
  read: async ({ db, member, userId }) => {
    await companyAbroad(db)
    const all = await listTransfers({ db, member, user: { id: userId } })
    // The status code is replaced by its label, so the data and the text use the same word.
    const transfers = all.slice(0, shown).map((one) => ({ ...one, status: complianceStatusLabel(one.status) }))
    const lines = transfers.map(
      (one) => `- ${placeOf(one.destination_jurisdiction)} ${one.recipient_name}：${one.purpose}，${one.status}`,
    )
    // Takes the full count and not the shortened list: with 42 transfers, 30 are listed and 42 is
    // the number to tell.
    const more = newestShown(shown, all.length, '条')
    // The plus binds tighter than the ||, so the sentence about an empty register appears only if
    // both the lines and the remainder are empty.
    return {
      data: { data_transfers: transfers, total: all.length },
      text: lines.join('\n') + more || '还没有跨境数据传输记录。',
    }
  },
})

const create = tool({
  name: 'cross_border_transfers.create',
  title: '登记跨境数据传输',
  description: '登记一次跨境数据传输的申请，随后由他人复核和批准。用户确认后才登记。',
  permission: dataTransfersApi.create.access,
  risk: 'write',
  plan: 'create_data_transfer',
  input: NewDataTransfer,
  payload: NewDataTransfer,
  preview: async ({ db, input }) => {
    // Refuses an origin that doesn't fit the company already here, before a card is shown.
    await checkOrigin(db, input)
    return { input }
  },
  card: async ({ input }) => ({ title: '登记跨境数据传输', fields: fieldsOf(words, input) }),
  // The tool is given a user id and a clock, whereas createTransfer wants a user and a moment. The
  // clock is read at this point, so the time is that of the registration and not of the preview.
  apply: async ({ clock, userId, input, ...working }) =>
    createTransfer({ ...working, user: { id: userId }, now: clock() }, input),
})

const Chosen = z.object({ transfer_id: z.uuid('请先查询跨境数据传输并选择其中一条') })
/**
 * Turns the stored row back into the shape of the input, so that the card shows the same labelled
 * fields as at registration.
 */
const told = (title: string, transfer: TransferRow) => ({ title, fields: fieldsOf(words, transferAsTyped(transfer)) })

const review = tool({
  name: 'cross_border_transfers.review',
  title: '复核跨境数据传输',
  description: '复核一条草稿状态的跨境数据传输。用户确认后才复核。',
  permission: dataTransfersApi.review.access,
  risk: 'critical',
  plan: 'review_data_transfer',
  input: Chosen,
  payload: Chosen,
  preview: async ({ input }) => ({ input, subjects: [`data transfer ${input.transfer_id}`] }),
  // Loading the transfer is also the check: if it is no longer a draft, this throws and there is
  // no card to confirm.
  card: async ({ db, input }) => told('复核跨境数据传输', await transferToReview(db, input.transfer_id)),
  apply: async ({ clock, userId, input, ...working }) =>
    reviewTransfer({ ...working, user: { id: userId }, now: clock() }, input.transfer_id),
})

const approve = tool({
  name: 'cross_border_transfers.approve',
  title: '批准跨境数据传输',
  description: '批准一条已复核的跨境数据传输；登记人和复核人不能批准。用户确认后才批准。',
  permission: dataTransfersApi.approve.access,
  risk: 'critical',
  plan: 'approve_data_transfer',
  input: Chosen,
  payload: Chosen,
  preview: async ({ input }) => ({ input, subjects: [`data transfer ${input.transfer_id}`] }),
  // Needs the user as well, because whoever registered or reviewed the transfer is refused here
  // already.
  card: async ({ db, userId, input }) =>
    told('批准跨境数据传输', await transferToApprove({ db, user: { id: userId } }, input.transfer_id)),
  // approveTransfer runs the checks again, since the status may have changed after the card was
  // shown.
  apply: async ({ clock, userId, input, ...working }) =>
    approveTransfer({ ...working, user: { id: userId }, now: clock() }, input.transfer_id),
})

export const dataTransferTools: AgentTool[] = [query, create, review, approve]
