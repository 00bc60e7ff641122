/*
 * Gives the assistant three tools: finding labour persons, adding one by name, and drafting a
 * payment to one. Reading answers at once, while the two writing tools have a preview and a card
 * for the user and store something only in apply. A payment is built by entryOf for the card and
 * again for apply, so it is checked against the directory as it stands at that moment.
 */
import { and, asc, eq } from 'drizzle-orm'
import { z } from 'zod'
import type { PlanValue } from '#domain/agent/plans/plans.ts'
import { endOfNumber } from '#domain/id-number.ts'
import { formatAmount } from '#domain/money.ts'
import { laborPersonsApi } from '#domain/payroll/labor-persons/api.ts'
import { NewLaborPerson } from '#domain/payroll/labor-persons/inputs.ts'
import { incomeApis } from '#domain/payroll/registers/api.ts'
import { incomeEntry } from '#domain/payroll/registers/inputs.ts'
import { laborFees } from '#domain/payroll/registers/labor-fees.ts'
import type { IncomeField, IncomeValues } from '#domain/payroll/registers/register.ts'
import { plainName } from '#domain/text.ts'
import { type AgentTool, fieldsOf, tool } from '../../agent/index.ts'
import type { Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { check } from '../../core/http/input.ts'
import { notFound, refuse } from '../../core/refusal.ts'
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
    // Only active persons are offered, at most 50 of them. Without a search the name condition is
    // undefined and drops out.
    const rows = await db
      .select()
      .from(laborPersons)
      .where(and(eq(laborPersons.status, 'active'), search ? contains(laborPersons.name, search) : undefined))
      .orderBy(asc(laborPersons.name), asc(laborPersons.id))
      .limit(shown)
    // Tells only whether there is a number, so the number itself doesn't reach the model.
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
  // The name is all this tool accepts, hence the warning that sends the user to the directory for
  // the rest.
  preview: async ({ db, input }) => {
    await mainlandCompany(db)
    return { input, warnings: ['证件号码和银行账号请随后在“劳务人员”中填写'] }
  },
  card: async ({ input }) => ({ title: '新增劳务人员', fields: fieldsOf({ name: '姓名' }, input) }),
  apply: async ({ db, member, clock, input }) => {
    await mainlandCompany(db)
    // Parsing with the full schema turns the bare name into the complete input that addPerson
    // expects.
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
    return { input, warnings: ['保存为草稿，核对个税后请在“劳务报酬”中过账'] }
  },
  card: async ({ db, input }) => ({ title: '登记劳务报酬', fields: inWords(await entryOf(db, input)) }),
  // Looks the person up again: if the directory name was changed after the proposal, the payment
  // is refused here instead of being booked under the old name.
  apply: async ({ db, member, clock, input }) => {
    await mainlandCompany(db)
    const { id } = await addEntry(db, laborFees, member.workspaceId, await entryOf(db, input), clock())
    return { id }
  },
})

/** By the same rules as the form. Whoever is paid by the directory has its name and number, and no other name. */
async function entryOf(db: Db, input: z.output<typeof Payment>): Promise<IncomeValues> {
  const { labor_person_id: id, payee_name: named } = input
  // Without an id there is no lookup, and the payee is taken as typed. With one, the row is
  // locked, so name and number can't change until the entry is written.
  const [person] = id ? await db.select().from(laborPersons).where(eq(laborPersons.id, id)).for('update') : []
  if (id && !person) throw notFound('劳务人员')
  // Both names go through plainName first, so differences that it removes don't count. A person
  // stored as 韩梅 and a payee 张三 are refused.
  if (person && plainName(person.name) !== plainName(named)) {
    throw refuse(422, 'PAYEE_DIFFERS', `所选劳务人员是“${person.name}”，与收款人姓名不同，请重新选择收款人`)
  }
  // Spread last below, so the directory's name and number win over what was sent. A missing number
  // becomes an empty string for the form's rules to judge; with no person, `known` is undefined
  // and adds nothing.
  const known = person && { payee_name: person.name, id_card_no: person.idCardNo ?? '' }
  return check(incomeEntry(laborFees), { ...input, ...known })
}

/**
 * How a value reads on the card, by type of field: 3000 becomes ¥3,000.00, and 11010519491231002X
 * becomes ****002X. Types that aren't listed are shown as they are.
 */
const sayings: Partial<Record<IncomeField['type'], (value: string) => string>> = {
  amount: (value) => formatAmount(value),
  idNumber: endOfNumber,
  // Reached only by a switch that is on, since inWords leaves out false values.
  switch: () => '是',
}

/** The person is named as the payee. */
const inWords = (entry: IncomeValues): PlanValue[] =>
  laborFees.fields.flatMap(({ name, label, type }) => {
    const value = entry[name]
    if (!value || type === 'person') return []
    return [{ label, value: (sayings[type] ?? String)(String(value)) }]
  })

export const laborTools: AgentTool[] = [query, addOne, pay]
