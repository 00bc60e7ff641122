import { z } from 'zod'
import { Day, optionalText, PageSize } from '../../inputs.ts'
import { ContractStatuses, ContractTypes, noticeProblem } from './catalogues.ts'
import { ContractDraft, Figure } from './draft.ts'

const text = (what: string, longest: number) => optionalText(what, longest).optional()
const day = Day.nullable().optional()

export const ContractFilter = z.object({
  status: z.enum(ContractStatuses).optional(),
  contract_type: z.enum(ContractTypes).optional(),
  /** Of title, number or partner. */
  q: z.string().trim().max(200).optional(),
})
export type ContractFilter = z.output<typeof ContractFilter>

export const ContractPage = ContractFilter.extend({
  /** The one that was saved from this form, if any. */
  draft_id: z.uuid().optional(),
  limit: PageSize(200, 50),
  offset: z.coerce.number().int().min(0).default(0),
})

/** What isn't named stays as it is. */
export const ContractChange = z.object({
  title: z.string().trim().max(200, '合同标题最多200个字符').optional(),
  contract_number: text('合同编号', 100),
  contract_type: z.enum(ContractTypes, '请选择合同类型').optional(),
  party_a: z.string().trim().max(200, '甲方名称最多200个字符').optional(),
  party_b: z.string().trim().max(200, '乙方名称最多200个字符').optional(),
  counterparty_credit_code: text('统一社会信用代码', 18),
  counterparty_contact: text('联系人', 100),
  counterparty_phone: text('联系方式', 100),
  contract_subject: text('合同标的', 2000),
  amount: Figure.nullable().optional(),
  signed_date: day,
  effective_date: day,
  expiry_date: day,
  auto_renewal: z.boolean().optional(),
  renewal_notice_days: z.number().int(noticeProblem).min(0, noticeProblem).max(365, noticeProblem).optional(),
  remark: text('备注', 2000),
  status: z.enum(ContractStatuses, '请选择状态').optional(),
  alert_days: ContractDraft.shape.alertDays.unwrap().optional(),
  payment_plan: ContractDraft.shape.paymentPlan.unwrap().optional(),
  /** An uploaded file that takes the original's place; null for none. */
  file_url: z.string().max(2000).nullable().optional(),
  /** As it was read: a change that somebody else made meanwhile isn't overwritten. */
  updated_at: z.iso.datetime().optional(),
})
export type ContractChange = z.output<typeof ContractChange>

export const NewContractFile = z.object({
  file_url: z.string('请先上传文件').min(1, '请先上传文件').max(2000),
  file_name: z.string().trim().max(300).default(''),
  mime_type: z.string().max(200).optional(),
  /** The next version of the contract itself, or one more file beside it. */
  kind: z.enum(['attachment', 'version']).default('attachment'),
})
export type NewContractFile = z.output<typeof NewContractFile>
