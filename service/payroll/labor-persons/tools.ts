import { and, asc, eq } from 'drizzle-orm'
import { z } from 'zod'
import { formatAmount } from '#domain/money.ts'
import { laborPersonsApi } from '#domain/payroll/labor-persons/api.ts'
import { NewLaborPerson } from '#domain/payroll/labor-persons/inputs.ts'
import { incomeApis } from '#domain/payroll/registers/api.ts'
import { incomeEntry } from '#domain/payroll/registers/inputs.ts'
import { laborFees } from '#domain/payroll/registers/labor-fees.ts'
import { type AgentTool, tool } from '../../agent/index.ts'
import { contains } from '../../core/database/matching.ts'
import { refuse } from '../../core/refusal.ts'
import { mainlandCompany } from '../../tax/index.ts'
import { addEntry } from '../registers/changes.ts'
import { laborPersons } from '../tables.ts'
import { addPerson } from './persons.ts'

/* Models read along, so numbers of identity and accounts are left to the directory itself. */

const shown = 50

const query = tool({
  name: 'labor_persons.query',
  title: '查询劳务人员',
  description: '按姓名查询劳务人员目录，告诉姓名和证件信息是否齐全',
  permission: laborPersonsApi.list.access,
  risk: 'read',
  input: z.object({ search: z.string().trim().max(100).optional().describe('姓名中的文字') }),
  read: async ({ db, input: { search } }) => {
    await mainlandCompany(db)
    const rows = await db
      .select()
      .from(laborPersons)
      .where(and(eq(laborPersons.status, 'active'), search ? contains(laborPersons.name, search) : undefined))
      .orderBy(asc(laborPersons.name), asc(laborPersons.id))
      .limit(shown)
    const persons = rows.map(({ id, name, idCardNo }) => ({ id, name, has_id_card_no: idCardNo !== null }))
    const lines = persons.map(({ name, has_id_card_no }) => `- ${name}${has_id_card_no ? '' : '（待补充证件信息）'}`)
    return { data: { labor_persons: persons }, text: lines.join('\n') || '没有符合条件的劳务人员。' }
  },
})

const Named = NewLaborPerson.pick({ name: true })

const addOne = tool({
  name: 'labor_persons.create',
  title: '新增劳务人员',
  description: '把一个人加入劳务人员目录。用户确认后才新增。',
  permission: laborPersonsApi.create.access,
  risk: 'write',
  plan: 'create_labor_person',
  input: Named,
  payload: Named,
  preview: async ({ db, input }) => {
    await mainlandCompany(db)
    return {
      input,
      summary: `新增劳务人员 ${input.name}`,
      warnings: ['证件号码和银行账号请随后在“劳务人员”中填写'],
    }
  },
  apply: async ({ db, member, clock, input }) => {
    await mainlandCompany(db)
    const { id } = await addPerson(db, member.workspaceId, NewLaborPerson.parse(input), clock())
    return { id }
  },
})

const Payment = z.object({
  labor_person_id: z.uuid().optional().describe('劳务人员目录中的收款人；证件号码随之填写'),
  payee_name: z.string().describe('收款人姓名'),
  period: z.string().describe('所属月份，例如 2026-03'),
  gross_amount: z.string().describe('含税金额，例如 3000.00'),
  remark: z.string().optional(),
})

const pay = tool({
  name: 'labor_fee_payments.create',
  title: '登记劳务报酬',
  description: '登记一笔劳务报酬的草稿，个税由系统计算。用户确认后才登记，过账仍由用户完成。',
  permission: incomeApis.labor_fee.create.access,
  risk: 'write',
  plan: 'create_labor_fee_payment',
  input: Payment,
  payload: Payment,
  preview: async ({ db, input }) => {
    await mainlandCompany(db)
    const { payee_name, period, gross_amount } = checked(input)
    return {
      input,
      summary: `登记 ${payee_name} ${period} 的劳务报酬 ${formatAmount(String(gross_amount))}`,
      warnings: ['保存为草稿，核对个税后请在“劳务报酬”中过账'],
    }
  },
  apply: async ({ db, member, clock, input }) => {
    await mainlandCompany(db)
    const { labor_person_id: id } = input
    const [person] = id ? await db.select().from(laborPersons).where(eq(laborPersons.id, id)) : []
    const entry = checked({ ...input, ...(person?.idCardNo && { id_card_no: person.idCardNo }) })
    const { id: entryId } = await addEntry(db, laborFees, member.workspaceId, entry, clock())
    return { id: entryId }
  },
})

/** By the same rules as the form. */
function checked(input: Record<string, unknown>) {
  const { data, error } = incomeEntry(laborFees).safeParse(input)
  if (!data) throw refuse(422, 'VALIDATION_ERROR', error.issues[0]?.message ?? '请检查填写内容')
  return data
}

export const laborTools: AgentTool[] = [query, addOne, pay]
