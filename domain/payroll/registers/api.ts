/*
 * Builds the same set of calls for every income register, from listing to posting and importing,
 * and files them by kind of income. A register's description supplies the path, the entry schema
 * and the group of rights; everything else is shared here, so a change to contractOf reaches all
 * registers at once. Labour fees have one further step, voiding, which is declared separately.
 */
import { z } from 'zod'
import { Amount, ChosenId } from '../../bookkeeping/inputs.ts'
import { endpoint, file, longBody, reply } from '../../endpoint.ts'
import { Day, Month, PageNumber, PageSize } from '../../inputs.ts'
import { Seen } from '../../seen.ts'
import type { WithheldKind } from '../kinds.ts'
import { incomeEntry } from './inputs.ts'
import type { IncomeRegister } from './register.ts'
import { incomeRegisters } from './registers.ts'

export type IncomeStatus = 'draft' | 'posted' | 'void' | 'paid' | 'cancelled'

/** What its register's fields and figures are called, amounts as decimal text. */
export interface IncomeEntry {
  id: string
  status: IncomeStatus
  /**
   * The names differ by register, such as bonus_amount or discount_amount, so a reader has to
   * narrow the value before using it.
   */
  [name: string]: string | boolean | null
}

/** The entries stand under the register's own name. */
interface IncomePage {
  has_more: boolean
  /**
   * The boolean is here only because has_more must fit the index signature too. Annual bonuses
   * come under bonuses, discounted housing under sales.
   */
  [rows: string]: IncomeEntry[] | boolean
}

/**
 * Text from 1000 to 2999: '2024' passes, '3024' and '24' don't.
 */
const Year = z.string().regex(/^[12]\d{3}$/, '请选择有效的年度')

/**
 * List and export share these filters, so a file can be narrowed in the same way as the page; only
 * the list adds paging.
 */
const Filter = z.object({
  period: Month.optional(),
  year: Year.optional(),
  deduction_year: Year.optional(),
  employee_id: ChosenId.optional(),
  type: z.string().max(30).optional(),
})
export type IncomeFilterValues = z.output<typeof Filter>

const mostRows = 5000
/**
 * An import of more rows, or of none, is refused as a whole by the schema.
 */
export const mostImported = 1000

/**
 * The configure right guards deleting and importing. It differs from manage only for classified
 * income; the other groups name the same right twice. Posting isn't listed, since it needs
 * payroll:post in every group.
 */
const rightsOf = {
  staff: {
    entity: 'staff_income',
    view: 'payroll:view',
    manage: 'payroll:manage',
    configure: 'payroll:manage',
    export: 'payroll:export',
  },
  classified: {
    entity: 'classified_income',
    view: 'classified_income:view',
    manage: 'classified_income:manage',
    configure: 'classified_income:configure',
    export: 'classified_income:manage',
  },
  deduction: {
    entity: 'pension_deduction',
    view: 'deduction:view',
    manage: 'deduction:manage',
    configure: 'deduction:manage',
    export: 'deduction:manage',
  },
} as const

/** As which kind of record the audit log knows its entries. */
export const entityOf = ({ rights }: IncomeRegister) => rightsOf[rights].entity

/** What every register offers. */
const contractOf = (register: IncomeRegister) => {
  const path = `/api/${register.path}` as const
  const rights = rightsOf[register.rights]
  // Creating and each imported row use this one schema, so a file can't bring in what the form
  // would refuse. An update is loose instead, and apart from seen its fields aren't checked at
  // this point.
  const Entry = incomeEntry(register)
  const entry = reply<IncomeEntry>()
  return {
    list: endpoint(`GET ${path}`, rights.view, {
      query: Filter.extend({ page: PageNumber, page_size: PageSize(mostRows, mostRows) }),
      mostRows,
      reply: reply<IncomePage>(),
    }),
    export: endpoint(`GET ${path}/export`, rights.export, { query: Filter, reply: file() }),
    create: endpoint(`POST ${path}`, rights.manage, { act: ['create', rights.entity], body: Entry, reply: entry }),
    /** What isn't sent stays, also what somebody else has changed meanwhile. */
    update: endpoint(`PATCH ${path}/:id`, rights.manage, {
      act: ['update', rights.entity],
      body: z.looseObject({ seen: Seen }),
      reply: entry,
    }),
    remove: endpoint(`DELETE ${path}/:id`, rights.configure, {
      act: ['delete', rights.entity],
      reply: reply<{ success: true }>(),
    }),
    post: endpoint(`POST ${path}/:id/post`, 'payroll:post', {
      act: ['post', rights.entity],
      body: z.object({
        payment_date: Day.optional(),
        /** As it was shown: the day of payment may change it. */
        income_tax: Amount.optional(),
      }),
      reply: entry,
    }),
    /** A whole file or nothing of it. */
    import: endpoint(`POST ${path}/import/csv`, rights.configure, {
      act: ['import', rights.entity],
      largestBody: longBody,
      body: z.object({
        rows: z
          .array(z.object({ line: z.int(), entry: Entry }))
          .min(1)
          .max(mostImported),
      }),
      reply: reply<{ created: number }>(),
    }),
  }
}
export type IncomeContract = ReturnType<typeof contractOf>

/** Only payments for work can be set aside without being deleted. */
export const laborFeeStepsApi = {
  void: endpoint('POST /api/labor-fee-payments/:id/void', 'classified_income:manage', {
    act: ['cancel', 'classified_income'],
    reply: reply<IncomeEntry>(),
  }),
}

/**
 * Object.fromEntries loses the keys' types and the cast asserts them again. The compiler therefore
 * won't notice a WithheldKind without a register; its lookup would give undefined at run time.
 */
export const incomeApis = Object.fromEntries(
  incomeRegisters.map((register) => [register.kind, contractOf(register)]),
) as Readonly<Record<WithheldKind, IncomeContract>>
