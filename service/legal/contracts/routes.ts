/*
 * Binds the contract API to its handlers, which list, export, read, change and remove contracts
 * and manage their attachments. Handlers that show a status work out the company's day first,
 * because whether a contract has expired depends on it. Reads pass the member into the lookup, and
 * what hangs on a contract is fetched only after the contract itself was found for that member.
 * Progress, baseline reviews and obligations come through the companions handed to the factory.
 */
import { contractsApi } from '#domain/legal/contracts/api.ts'
import { ContractStatusLabels, ContractTypeLabels } from '#domain/legal/contracts/catalogues.ts'
import { toDecimal } from '#domain/money.ts'
import { csvMark, quotedCsv } from '#domain/table-files/csv.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { fields } from '../../core/fields.ts'
import { type Served, serve } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { changeContract, removeContract } from './change-contract.ts'
import { addFile, removeAttachment } from './contract-papers.ts'
import { findContract, holdContract } from './find.ts'
import type { StoredContract } from './happenings.ts'
import {
  attachmentsOf,
  type Companions,
  countContracts,
  expiringContracts,
  findContracts,
  fits,
  statusOf,
  toContract,
  versionsOf,
} from './read-contracts.ts'
import { contracts } from './tables.ts'

/**
 * Exactly 20,000 rows still pass; 20,001 are refused.
 */
const mostExported = 20_000

/**
 * The cells stand in the order of the headings below, so a new column has to go into both at the
 * same place. Null becomes an empty cell, but an amount of 0 is still written, because only null
 * is tested for.
 */
const exported = (row: StoredContract, today: string): string[] => [
  row.title,
  row.contractNumber ?? '',
  ContractTypeLabels[row.contractType],
  row.partyA,
  row.partyB,
  row.amount === null ? '' : toDecimal(row.amount),
  row.signedDate ?? '',
  row.expiryDate ?? '',
  ContractStatusLabels[statusOf(row, today)],
]
const headings = ['合同标题', '合同编号', '类型', '甲方', '乙方', '金额', '签署日期', '到期日期', '状态']

const counterpartyFields = fields(
  'counterparty_partner_id counterparty_credit_code counterparty_contact counterparty_phone',
)

export const contractRoutes = (companions: Companions): Served[] =>
  serve(contractsApi, {
    list: async ({ db, member, query: { limit, offset, ...filter }, now }) => {
      const today = await companyDay(db, now)
      // One condition feeds both the page and the counts, so the total is that of the whole filter
      // and not of the page.
      const wanted = fits(member, filter, today)
      const rows = await findContracts(db, wanted, { limit, offset })
      // Progress and baselines are fetched once for all ids of the page, not once for each row.
      const ids = rows.map(({ id }) => id)
      const counts = await countContracts(db, wanted, today)
      const progress = await companions.progressOf(db, ids, today)
      const baselines = await companions.baselinesOf(db, ids)
      return {
        contracts: rows.map((row) => ({
          ...toContract(row, today),
          progress: progress.get(row.id),
          baseline_review: baselines.get(row.id),
        })),
        total: counts.total,
        counts,
      }
    },
    export: async ({ db, member, query, now }) => {
      const today = await companyDay(db, now)
      const wanted = fits(member, query, today)
      // Counted before the rows are read: the limit below would otherwise cut a larger selection
      // short without a word.
      if ((await db.$count(contracts, wanted)) > mostExported) {
        throw refuse(422, 'TOO_MANY_ROWS', `一次最多导出 ${mostExported} 份合同，请先筛选`)
      }
      const rows = await findContracts(db, wanted, { limit: mostExported })
      return new Response(csvMark + quotedCsv([headings, ...rows.map((row) => exported(row, today))], '\n'), {
        headers: {
          'content-type': 'text/csv;charset=utf-8',
          'content-disposition': `attachment; filename="contracts_${today}.csv"`,
        },
      })
    },
    expiring: async ({ db, member, query, now }) =>
      expiringContracts(db, member, query.days, await companyDay(db, now)),
    one: async ({ db, member, params, now }) => {
      const today = await companyDay(db, now)
      const row = await findContract(db, member, params.id)
      return {
        ...toContract(row, today),
        baseline_review: (await companions.baselinesOf(db, [row.id])).get(row.id),
        ...counterpartyFields.toPayload(row),
        contract_subject: row.contractSubject,
        file_name: row.fileName,
        versions: await versionsOf(db, row.id),
        obligations: await companions.obligationsOf(db, row.id, today),
      }
    },
    change: async ({ params, body, ...author }) => {
      // After params and body are taken out, the rest of the request is the author: database,
      // member, user and time.
      const contract = await changeContract(author, params.id, body, companions)
      return toContract(contract, await companyDay(author.db, author.now))
    },
    remove: async ({ params, ...author }) => {
      await removeContract(author, params.id)
      return { success: true }
    },
    attachments: async ({ db, member, params }) => {
      // attachmentsOf takes no member, so the contract has to be found for the member first.
      const { id } = await findContract(db, member, params.id)
      return { attachments: await attachmentsOf(db, id) }
    },
    attach: async ({ params, body, ...author }) => {
      const contract = await holdContract(author.db, author.member, params.id)
      return { id: await addFile(author, contract, body) }
    },
    detach: async ({ params, ...author }) => {
      const contract = await holdContract(author.db, author.member, params.id)
      await removeAttachment(author, contract, params.attachment)
      return { success: true }
    },
  })
