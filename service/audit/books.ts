/*
 * Builds the snapshot scope 'books': a list of named tables, each with a select whose headings are
 * words for readers, and one query for the ids of the files attached to vouchers. Small helpers
 * write SQL fragments that turn amounts, flags and codes into readable values inside the database,
 * so the rows need no further translation. When days are given, vouchers, their lines and files,
 * bank movements and invoices are cut to them, while accounts, opening balances, periods, partners
 * and rates come whole, since the rest can't be understood without them.
 */
import { type SQL, sql } from 'drizzle-orm'
import {
  AuditActionLabels,
  AuditEntityTypeLabels,
  AuditStatusOptions,
  auditEntityTypesOpenTo,
} from '#domain/audit/labels.ts'
import { InvoiceStatusLabels } from '#domain/banking/invoices/invoice.ts'
import { BankLineStatusLabels } from '#domain/banking/labels.ts'
import { AccountTypes, BalanceDirections } from '#domain/bookkeeping/accounts.ts'
import { VoucherSourceBadges, VoucherStatusLabels } from '#domain/bookkeeping/vouchers.ts'
import { ExchangeRateSources } from '#domain/currency/sources.ts'
import type { Day } from '#domain/dates.ts'
import { PeriodStatusNames, PeriodTypeNames } from '#domain/period/periods.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import { companyZone } from '../core/companies/company-day.ts'
import { column, named, person, time } from './columns.ts'
import { snapshotScope } from './seal.ts'

/*
 * The columns are listed one by one, so that nothing gets into a snapshot by itself, and records are told by the numbers
 * and codes that people know.
 */

const viewers: readonly PermissionCode[] = ['audit:view', 'entries:view']

/**
 * Amounts are kept in hundredths: 12345 becomes 123.45. The divisor is written 100.0 because
 * PostgreSQL divides two integers without a remainder and would give 123. A null stays null, so a
 * line without foreign currency shows an empty cell and not zero. The name goes into the SQL as
 * raw text, so pass only column names written in the code, never input.
 */
const money = (name: string): SQL => sql`round(${column(name)} / 100.0, 2)`
/**
 * A null counts as no, because an unknown condition falls through to the else branch.
 */
const yesNo = (fact: string): SQL => sql`case when ${column(fact)} then '是' else '否' end`
/**
 * Brings a list of options into the shape that named() looks codes up in: [{ value: 'a', label:
 * 'A' }] becomes { a: 'A' }. If a value occurs twice, the later label wins.
 */
const fromOptions = (options: readonly { value: string; label: string }[]) =>
  Object.fromEntries(options.map(({ value, label }) => [value, label]))
/**
 * Does the same for badges, which are keyed by code already: only the label is kept, since the
 * whole object is sent to the database as JSON and named() expects plain text behind each code.
 */
const fromBadges = (badges: Readonly<Record<string, { label: string }>>) =>
  Object.fromEntries(Object.entries(badges).map(([code, { label }]) => [code, label]))

const directions = fromOptions(BalanceDirections)
/**
 * A code that is missing here isn't lost: named() falls back to the code itself, so a new type of
 * partner would appear untranslated in the snapshot. The same holds for the types of invoices
 * below.
 */
const partnerTypes = { customer: '客户', supplier: '供应商', both: '客户及供应商' }
const invoiceTypes = { vat_special: '增值税专用发票', vat_common: '增值税普通发票', vat_electronic: '增值税电子发票' }

/**
 * Both days belong to the range. For the audit log only the start is used, so what was done after
 * the end still gets in.
 */
interface Days {
  start: Day
  end: Day
}

/** The whole books, or what belongs to a period together with all that explains it. */
export const books = snapshotScope<{ days?: Days | undefined }>('books', viewers, ({ days }) => {
  // Gives every dated query a condition that is valid with or without days, so that the where
  // clauses needn't change. Both ends are included: from 2026-01-01 to 2026-01-31 takes a voucher
  // of the 31st. A row whose date is null passes only when no days are given. The days travel as
  // parameters, the column name as raw text.
  const inside = (name: string): SQL => (days ? sql`${column(name)} between ${days.start} and ${days.end}` : sql`true`)
  // Records are joined on workspace and id together, so rows of two companies can't meet. Left
  // joins keep rows whose department, project, partner or reversed voucher is absent; an inner
  // join would drop them silently. Each select has an order, mostly ending in a number or id, to
  // keep the rows steady. The log is narrowed to the entity types open to the same permissions
  // that the scope is defined with. The evidence query shares its source and condition with the
  // table evidence_files, so both name the same files; a file linked to two vouchers comes twice.
  return {
    tables: [
      {
        name: 'journal_entries',
        rows: sql`select entry.entry_number as "凭证号", entry.entry_date::text as "日期", entry.description as "摘要",
            ${named('entry.status', VoucherStatusLabels)} as "状态",
            ${named('entry.source_type', fromBadges(VoucherSourceBadges))} as "来源",
            ${money('entry.total_debit')} as "借方合计", ${money('entry.total_credit')} as "贷方合计",
            entry.attachment_count as "附件张数", reversed.entry_number as "冲销的凭证",
            ${person('entry.created_by')} as "制单人", ${person('entry.approved_by')} as "审核人",
            ${person('entry.posted_by')} as "过账人", ${time('entry.posted_at')} as "过账时间", entry.id as "记录ID"
          from journal_entries entry
          left join journal_entries reversed
            on (reversed.workspace_id, reversed.id) = (entry.workspace_id, entry.reverses_entry_id)
          where ${inside('entry.entry_date')} order by entry.entry_date, entry.entry_number`,
      },
      {
        name: 'journal_entry_lines',
        rows: sql`select entry.entry_number as "凭证号", line.line_order as "行号", account.code as "科目编码",
            account.name as "科目名称", coalesce(line.description, entry.description) as "摘要",
            ${money('line.debit')} as "借方", ${money('line.credit')} as "贷方", line.transaction_currency as "外币",
            ${money('line.transaction_debit')} as "外币借方", ${money('line.transaction_credit')} as "外币贷方",
            department.code as "部门编码", project.code as "项目编码", partner.code as "往来单位编码"
          from journal_entry_lines line
          join journal_entries entry on (entry.workspace_id, entry.id) = (line.workspace_id, line.entry_id)
          join accounts account on (account.workspace_id, account.id) = (line.workspace_id, line.account_id)
          left join departments department
            on (department.workspace_id, department.id) = (line.workspace_id, line.department_id)
          left join projects project on (project.workspace_id, project.id) = (line.workspace_id, line.project_id)
          left join partners partner on (partner.workspace_id, partner.id) = (line.workspace_id, line.partner_id)
          where ${inside('entry.entry_date')} order by entry.entry_date, entry.entry_number, line.line_order`,
      },
      {
        name: 'accounts',
        rows: sql`select account.code as "科目编码", account.name as "科目名称",
            ${named('account.account_type', fromOptions(AccountTypes))} as "类别",
            ${named('account.balance_direction', directions)} as "余额方向", parent.code as "上级科目",
            ${yesNo('account.is_active')} as "启用", account.id as "记录ID"
          from accounts account
          left join accounts parent on (parent.workspace_id, parent.id) = (account.workspace_id, account.parent_id)
          order by account.code`,
      },
      {
        name: 'opening_balances',
        rows: sql`select account.code as "科目编码", account.name as "科目名称", books.opening_date::text as "截至日期",
            ${money('opening.debit')} as "借方", ${money('opening.credit')} as "贷方"
          from opening_balances opening
          join books on books.workspace_id = opening.workspace_id
          join accounts account on (account.workspace_id, account.id) = (opening.workspace_id, opening.account_id)
          order by account.code`,
      },
      {
        name: 'accounting_periods',
        rows: sql`select start_date::text as "开始日期", end_date::text as "结束日期",
            ${named('period_type', PeriodTypeNames)} as "类型", ${named('status', PeriodStatusNames)} as "状态",
            ${time('closed_at')} as "结账时间", ${person('closed_by')} as "结账人", id as "记录ID"
          from accounting_periods order by start_date, end_date`,
      },
      ...['departments', 'projects'].map((name) => ({
        name,
        rows: sql`select code as "编码", name as "名称", ${yesNo('is_active')} as "启用" from ${sql.identifier(name)} order by code`,
      })),
      {
        name: 'partners',
        rows: sql`select code as "编码", name as "名称", ${named('partner_type', partnerTypes)} as "类型",
            ${yesNo('is_active')} as "启用" from partners order by code`,
      },
      {
        name: 'exchange_rates',
        rows: sql`select rate_date::text as "日期", base_currency as "本位币", quote_currency as "外币", rate as "汇率",
            ${named('source', fromOptions(ExchangeRateSources))} as "来源"
          from exchange_rates order by rate_date, quote_currency, source`,
      },
      {
        name: 'bank_transactions',
        rows: sql`select moved.transaction_date::text as "日期", bank.account_name as "银行账户",
            case moved.transaction_type when 'credit' then '收入' else '支出' end as "收支",
            ${money('moved.amount')} as "金额", moved.currency as "币种", moved.counterparty as "对方户名",
            moved.description as "摘要", moved.reference_number as "流水号",
            ${named('moved.status', BankLineStatusLabels)} as "状态", entry.entry_number as "凭证号", moved.id as "记录ID"
          from bank_transactions moved
          join bank_accounts bank on (bank.workspace_id, bank.id) = (moved.workspace_id, moved.bank_account_id)
          left join journal_entries entry
            on (entry.workspace_id, entry.id) = (moved.workspace_id, moved.matched_journal_entry_id)
          where ${inside('moved.transaction_date')} order by moved.transaction_date, moved.id`,
      },
      {
        name: 'invoices',
        rows: sql`select issue_date::text as "开票日期", case direction when 'output' then '销项' else '进项' end as "方向",
            ${named('invoice_type', invoiceTypes)} as "发票类型", invoice_code as "发票代码", invoice_number as "发票号码",
            buyer_name as "购买方", seller_name as "销售方", ${money('amount_excl_tax')} as "不含税金额",
            tax_rate as "税率（%）", ${money('tax_amount')} as "税额", ${money('amount_incl_tax')} as "价税合计",
            ${named('status', InvoiceStatusLabels)} as "状态", id as "记录ID"
          from business_vat_invoices where ${inside('issue_date')} order by issue_date, id`,
      },
      {
        name: 'evidence_files',
        rows: sql`select entry.entry_number as "凭证号", file.title as "文件名", file.type as "类型", file.size as "字节数",
            file.sha256 as "SHA-256", ${time('file.created_at')} as "上传时间", file.name as "存储名称"
          from ${evidence(inside('entry.entry_date'))} order by entry.entry_date, entry.entry_number, file.id`,
      },
      {
        name: 'audit_logs',
        rows: sql`select ${time('created_at')} as "时间", ${named('action', AuditActionLabels)} as "操作",
            ${named('entity_type', AuditEntityTypeLabels)} as "实体类型", entity_id as "实体ID",
            entity_description as "描述", ${person('user_id')} as "用户",
            ${named('status', fromOptions(AuditStatusOptions))} as "状态", error_message as "错误信息",
            old_values::text as "变更前", new_values::text as "变更后"
          from audit_logs
          where entity_type = any(${sql.param(auditEntityTypesOpenTo(new Set(viewers)))}::text[])
            and ${days ? sql`created_at >= ${days.start}::timestamp at time zone ${companyZone}` : sql`true`}
          order by created_at, id`,
      },
    ],
    evidence: sql`select file.id from ${evidence(inside('entry.entry_date'))}`,
  }
})

/** The papers of vouchers. */
const evidence = (which: SQL): SQL => sql`file_links link
  join files file on (file.workspace_id, file.id) = (link.workspace_id, link.file_id)
  join journal_entries entry on entry.workspace_id = link.workspace_id and entry.id::text = link.record_id
  where link.kind = 'journal_entry' and ${which}`
