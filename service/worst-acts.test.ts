/*
 * Checks that heavy work for one company doesn't hold up the process for everybody else. Each
 * entry of acts prepares its data and returns the act to be watched; the test runs it for one
 * company first, then records halts while it runs for another. Helpers fail on answers of 500 and
 * above, whereas lesser refusals pass, as some acts may be turned down.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from './core/jobs/jobs.ts'
import { jobs } from './jobs.ts'
import { bankOf } from './testing/bank.ts'
import type { Company } from './testing/books.ts'
import { readHalts } from './testing/halts.ts'
import { openHouse } from './testing/house.ts'
import { addLikePayments } from './testing/like-payments.ts'
import { addReadContract } from './testing/read-contract.ts'

const house = await openHouse()
const { superuser } = house

const ask = async (company: Company, route: string, body?: unknown) => {
  const answer = await house.request(route, company, body)
  expect(answer.status, JSON.stringify(answer.body).slice(0, 300)).toBeLessThan(500)
  return answer.body
}

/**
 * The upload belongs to the preparation. The watched part asks for the review and then runs the
 * due jobs in this process, so that work left to them is watched too.
 */
const reviewed = async (company: Company, text: string) => {
  const { url } = await house.upload(company, '合同.txt', text)
  return async () => {
    await ask(company, 'POST /api/agent/chat', { question: '审查', module: 'contract_review', attachment_urls: [url] })
    await runJobsDue(house.service, jobs)
  }
}

type Act = () => Promise<unknown>
/** What each needs is there before anybody watches. */
const acts: Record<string, (company: Company) => Promise<Act>> = {
  'matches 5,000 invoices with 20,000 bank lines of one amount': async (company) => {
    await addLikePayments(superuser, company.workspaceId, await bankOf(house).openAccount(company))
    return async () => {
      await ask(company, 'POST /api/invoice-smart-reconciliation/smart-match', {
        direction: 'input',
        date_from: '2026-01-01',
        date_to: '2026-12-31',
      })
      // One match for each invoice, although all the bank lines have the same amount.
      const { created } = await ask(company, 'POST /api/reconciliation-matches/auto-match', { auto_create: true })
      expect(created).toBe(5000)
    }
  },
  'compares two contracts of 9,000 lines': async (company) => {
    const [one, other] = [
      await addReadContract(superuser, company, 9000),
      await addReadContract(superuser, company, 9000),
    ]
    // The refusal is the expected end; what counts is that reaching it halts nobody.
    return async () => {
      const compared = { contract_a_id: one, contract_b_id: other }
      expect(await ask(company, 'POST /api/contract-comparisons', compared)).toMatchObject({
        code: 'CONTRACTS_TOO_DIFFERENT',
      })
    }
  },
  'has a million numerals reviewed': (company) => reviewed(company, '三'.repeat(1_000_000)),
  'has 300,000 lines reviewed': (company) => reviewed(company, '三十\n'.repeat(300_000)),
  'asks the assistant for every month': async (company) => () =>
    ask(company, 'POST /api/agent/chat', { question: `记账 ${'12月'.repeat(6000)}` }),
  'asks the assistant to pay without end': async (company) => () =>
    ask(company, 'POST /api/agent/chat', { question: `付房租5000元 ${'付'.repeat(6000)}` }),
  'imports the longest bank statement': async (company) => {
    const form = new FormData()
    form.set('bank_account_id', await bankOf(house).openAccount(company))
    // With the heading this makes 20,000 lines. Amounts run from 1 to 19,999 and each row has its
    // own reference, so no row repeats another and all must be imported.
    const rows = Array.from({ length: 19_999 }, (_, number) => `2026-12-01,${number + 1},客户${number},消费,A${number}`)
    form.set('file', new File([['交易日期,借方发生额,对方户名,摘要,交易流水号', ...rows].join('\n')], '流水.csv'))
    return async () => {
      expect(await ask(company, 'POST /api/bank-transactions/import', form)).toMatchObject({ imported: rows.length })
    }
  },
  'hands over the largest opening balances': async (company) => {
    // The account ids are random and match no account of the company, so the answer may be a
    // refusal; ask demands only a status below 500.
    const names = Array.from({ length: 10_000 }, (_, number) => ({
      account_id: crypto.randomUUID(),
      opening_debit: String(number),
      opening_credit: '',
    }))
    const [period] = await ask(company, 'GET /api/accounting-periods')
    return () => ask(company, 'POST /api/opening-balances/batch', { period_id: period.id, balances: names })
  },
}

it.each(Object.entries(acts))('nobody waits while somebody %s', async (_, prepare) => {
  // Two companies, both prepared before either act runs, so the watched run meets fresh data and
  // not what the first has already matched or imported.
  const [first, act] = [await prepare(await house.owner()), await prepare(await house.owner())]
  // What has run before is compiled, as in a service that has been up for a while.
  await first()
  // Begins after the preparations and the first run, so that their halts don't count.
  const halts = readHalts()
  await act()
  expect(halts()).toEqual([])
})
