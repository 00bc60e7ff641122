import { sql } from 'drizzle-orm'
import { boolean, date, index, jsonb, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { EmploymentType, WithheldKind } from '#domain/payroll/kinds.ts'
import { vouchers } from '../bookkeeping/tables.ts'
import { cents, createdAt, instant, reference, users, workspaceId } from '../core/tables.ts'

/*
 * Nothing here names a member of the company in a column of its own but for `linked_user_id`: wages must not come along
 * when somebody takes out their personal data.
 */

const amount = () => cents().notNull().default(sql`0`)

/** Who works for the company, also in the past. Whatever changes somebody's tax year locks this row first. */
export const employees = pgTable(
  'employees',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    name: text().notNull(),
    /** In the words of the tax authority: 居民身份证. */
    idCardType: text().notNull().default('居民身份证'),
    idCardNo: text(),
    mobilePhone: text(),
    department: text(),
    position: text(),
    employmentType: text().$type<EmploymentType>().notNull().default('employee'),
    hireDate: date().notNull(),
    leaveDate: date(),
    nationality: text().notNull().default('CHN'),
    isResident: boolean().notNull().default(true),
    monthlySpecialDeduction: amount(),
    isCumulative: boolean().notNull().default(true),
    /** Of the same tax year, from before the first wage here; it may be below zero. */
    openingCumulativeTaxable: amount(),
    openingCumulativeTax: amount(),
    status: text().$type<'active' | 'terminated'>().notNull().default('active'),
    remark: text(),
    /** Who may see the payslips as their own. */
    linkedUserId: uuid().references(() => users.id),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('employees_number')
      .on(table.workspaceId, table.name, table.idCardNo)
      .where(sql`status = 'active' and id_card_no is not null`),
    uniqueIndex('employees_hire_date')
      .on(table.workspaceId, table.name, table.hireDate)
      .where(sql`status = 'active' and id_card_no is null`),
    uniqueIndex('employees_user').on(table.workspaceId, table.linkedUserId).where(sql`linked_user_id is not null`),
  ],
)

/**
 * What was booked together. The voucher's origin is this row and never the record itself, which is booked once more after
 * a reversal.
 */
export const incomePostings = pgTable(
  'income_postings',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    kind: text().$type<'wage' | 'tax_payment' | WithheldKind>().notNull(),
    /** Under which the tax is declared. */
    period: text().notNull(),
    entryId: uuid(),
    /** Of wages paid in another month than their own, whose cost stands in a voucher by itself. */
    costEntryId: uuid(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('income_postings_entry').on(table.workspaceId, table.entryId),
    index('income_postings_cost_entry').on(table.workspaceId, table.costEntryId),
    reference('income_postings_voucher', [table.workspaceId, table.entryId], vouchers),
    reference('income_postings_cost_voucher', [table.workspaceId, table.costEntryId], vouchers),
  ],
)

export const payrollRecords = pgTable(
  'payroll_records',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    employeeId: uuid().notNull(),
    /** The month of the work: "2026-01". */
    period: text().notNull(),
    /** That of the payment, under which the tax is withheld and declared. A draft expects it. */
    taxMonth: text().notNull(),
    grossSalary: cents().notNull(),
    socialInsurance: amount(),
    housingFund: amount(),
    otherDeduction: amount(),
    /** What family and home deduct in this month; it lowers the tax, not the pay. */
    specialDeduction: amount(),
    /** Typed in an import, so it stands whatever is known of the person. */
    isSpecialTyped: boolean().notNull().default(false),
    taxableIncome: amount(),
    incomeTax: amount(),
    netSalary: amount(),
    status: text().$type<'draft' | 'posted' | 'void'>().notNull().default('draft'),
    postingId: uuid(),
    remark: text(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('payroll_records_month')
      .on(table.workspaceId, table.employeeId, table.period)
      .where(sql`status <> 'void'`),
    index('payroll_records_period').on(table.workspaceId, table.period),
    index('payroll_records_tax_month').on(table.workspaceId, table.taxMonth),
    index('payroll_records_posting').on(table.workspaceId, table.postingId),
    reference('payroll_records_employee', [table.workspaceId, table.employeeId], employees),
    reference('payroll_records_of_posting', [table.workspaceId, table.postingId], incomePostings),
  ],
)

/** Whom the company pays for single pieces of work. */
export const laborPersons = pgTable(
  'labor_persons',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    name: text().notNull(),
    idCardNo: text(),
    bankName: text(),
    bankAccount: text(),
    bankInstitutionCode: text(),
    bankBranchCode: text(),
    bankBranchName: text(),
    status: text().$type<'active' | 'inactive'>().notNull().default('active'),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('labor_persons_name').on(table.workspaceId, table.name),
  ],
)

/** The entries of all registers. What only one kind knows stands in `details`, its amounts as decimal text. */
export const withheldIncome = pgTable(
  'withheld_income',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    kind: text().$type<WithheldKind>().notNull(),
    /** Either somebody of the staff, or a payee by name. */
    employeeId: uuid(),
    laborPersonId: uuid(),
    payeeName: text(),
    idCardNo: text(),
    /** Of the event or payment that decides the tax year. */
    day: date(),
    /** Under which month it is declared, which is that of the payment. */
    period: text().notNull(),
    grossAmount: cents().notNull(),
    taxableIncome: amount(),
    incomeTax: amount(),
    netPayment: amount(),
    details: jsonb().$type<Record<string, unknown>>().notNull().default({}),
    status: text().$type<'draft' | 'posted' | 'void' | 'paid' | 'cancelled'>().notNull().default('draft'),
    postingId: uuid(),
    remark: text(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('withheld_income_period').on(table.workspaceId, table.kind, table.period),
    index('withheld_income_employee').on(table.workspaceId, table.employeeId, table.period),
    index('withheld_income_posting').on(table.workspaceId, table.postingId),
    uniqueIndex('withheld_income_separate_bonus')
      .on(table.workspaceId, table.employeeId, sql`(left(period, 4))`)
      .where(sql`kind = 'annual_bonus' and status = 'posted' and details ->> 'tax_method' = 'separate'`),
    uniqueIndex('withheld_income_pension_deduction')
      .on(table.workspaceId, table.employeeId, table.period)
      .where(sql`kind = 'pension_deduction' and status <> 'cancelled'`),
    reference('withheld_income_of_employee', [table.workspaceId, table.employeeId], employees),
    reference('withheld_income_person', [table.workspaceId, table.laborPersonId], laborPersons),
    reference('withheld_income_of_posting', [table.workspaceId, table.postingId], incomePostings),
  ],
)

/** The declaration of a month. Its totals are summed from what is posted; its row is locked by posting and paying. */
export const iitFilings = pgTable(
  'iit_filings',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    period: text().notNull(),
    status: text().$type<'pending' | 'filed' | 'paid'>().notNull().default('pending'),
    filedAt: date(),
    remark: text(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('iit_filings_period').on(table.workspaceId, table.period),
  ],
)

export const iitPayments = pgTable(
  'iit_payments',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    filingId: uuid().notNull(),
    day: date().notNull(),
    amount: cents().notNull(),
    postingId: uuid().notNull(),
    /** Its voucher was reversed, so the tax is still owed. */
    takenBackAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('iit_payments_filing').on(table.workspaceId, table.filingId),
    reference('iit_payments_of_filing', [table.workspaceId, table.filingId], iitFilings),
    reference('iit_payments_posting', [table.workspaceId, table.postingId], incomePostings),
  ],
)

/** What family, home and study deduct from somebody's income, from two screens that keep their own types. */
export const taxDeductions = pgTable(
  'tax_deductions',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    employeeId: uuid().notNull(),
    source: text().$type<'settings' | 'payroll'>().notNull(),
    deductionType: text().notNull(),
    monthlyAmount: cents().notNull(),
    annualLimit: cents(),
    details: jsonb().$type<Record<string, unknown>>().notNull().default({}),
    startDate: date().notNull(),
    endDate: date(),
    /** Expired ones are told by their days. */
    isCancelled: boolean().notNull().default(false),
    remark: text(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('tax_deductions_employee').on(table.workspaceId, table.employeeId, table.source),
    reference('tax_deductions_of_employee', [table.workspaceId, table.employeeId], employees),
  ],
)

export const laborContracts = pgTable(
  'labor_contracts',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** The filled-in wizard that it comes from; it makes one contract only. */
    draftId: text(),
    employeeId: uuid(),
    employeeName: text().notNull(),
    idCardNo: text(),
    contractType: text().notNull(),
    position: text().notNull().default(''),
    monthlySalary: amount(),
    startDate: date().notNull(),
    endDate: date(),
    terminatedOn: date(),
    /** The text as it was signed, in Markdown. */
    content: text().notNull().default(''),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('labor_contracts_draft').on(table.workspaceId, table.draftId).where(sql`draft_id is not null`),
    index('labor_contracts_newest').on(table.workspaceId, table.startDate),
    reference('labor_contracts_employee', [table.workspaceId, table.employeeId], employees),
  ],
)
