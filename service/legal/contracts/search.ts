/*
 * Offers contracts to the general search. The text goes through the same filter as the contract
 * list, together with the member, and the rows found become hits with a title, subtitle, address
 * and score.
 */
import { sql } from 'drizzle-orm'
import { addressOfContract } from '#domain/legal/address.ts'
import { ContractStatusLabels } from '#domain/legal/contracts/catalogues.ts'
import { contractReaders } from '#domain/legal/readers.ts'
import { formatAmount, toDecimal } from '#domain/money.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { standingOf } from '../../core/database/database.ts'
import { type Searchable, scoreOf } from '../../search/index.ts'
import { fits, newestFirst, statusOf } from './read-contracts.ts'
import { contracts } from './tables.ts'

export const contractSearch: Searchable = {
  type: 'contract',
  permission: contractReaders,
  find: async (db, { text, limit, member }) => {
    const today = await companyDay(db, standingOf(db).now ?? new Date())
    // An exact contract number has to sort first, before the limit cuts. The comparison gives
    // true, false or, without a number, null; descending with nulls last keeps that order, and
    // newestFirst settles ties.
    const found = await db
      .select()
      .from(contracts)
      .where(fits(member, { q: text }, today))
      .orderBy(sql`${contracts.contractNumber} = ${text} desc nulls last`, ...newestFirst)
      .limit(limit)
    return found.map((contract) => {
      const { id, title, contractNumber, partyB, amount, currency } = contract
      const worth = amount === null ? '' : formatAmount(toDecimal(amount), currency)
      // Without an amount the worth is empty and is filtered out, so no separator is left hanging
      // in the subtitle.
      const about = [partyB, worth, ContractStatusLabels[statusOf(contract, today)]]
      return {
        id,
        title: [contractNumber, title].filter(Boolean).join(' '),
        subtitle: about.filter(Boolean).join(' · '),
        href: addressOfContract(id),
        score: scoreOf(contractNumber ?? '', text),
      }
    })
  },
}
