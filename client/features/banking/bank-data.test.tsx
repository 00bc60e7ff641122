import { screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { formatAccountAmount, formatBankAmount, readTransactionItems, useBankTransactions } from './bank-data.ts'

it.each([
  ['1234.50', undefined, '¥1,234.50', '¥1,234.50'],
  ['1234.50', 'usd', '¥1,234.50', '¥1,234.50'],
  ['-1234.50', 'USD', '-US$1,234.50', '-US$1,234.50'],
  ['1234.50', 'JPY', 'JP¥1,234.50', 'JP¥1,235'],
])('writes %s %s as %s in an account and as %s in a line', (amount, currency, inAccount, inLine) => {
  expect(formatAccountAmount(amount, currency)).toBe(inAccount)
  expect(formatBankAmount(amount, currency)).toBe(inLine)
})

it.each([[['a']], [{ items: ['a'] }]])('finds the lines in %o', (answer) =>
  expect(readTransactionItems(answer)).toEqual(['a']),
)
it.each([[null], [{ items: 'a' }], ['a'], [undefined]])('finds none in %o', (answer) =>
  expect(readTransactionItems(answer)).toEqual([]),
)

const Lines = () => {
  const { data, isError } = useBankTransactions({ status: 'unmatched' })
  return <p>{isError ? '失败' : data?.map(({ id }) => id).join()}</p>
}
const pageOf = (path: string) => Number(new URLSearchParams(path.split('?')[1]).get('page'))

it('reads all pages, a few at a time, in their order', async () => {
  let [open, most] = [0, 0]
  const sent = serve({
    'GET /api/bank-transactions': async ({ path }) => {
      const page = pageOf(path)
      most = Math.max(most, ++open)
      await new Promise((resolve) => setTimeout(resolve, page % 2 ? 1 : 8))
      open -= 1
      return json({ items: [{ id: page }], pagination: { total_pages: '9' } })
    },
  })
  openScreen(<Lines />)
  await screen.findByText('1,2,3,4,5,6,7,8,9')
  expect(most).toBe(4)
  expect(sent[0]?.path).toBe('/api/bank-transactions?status=unmatched&page=1&limit=200')
})

it('takes a list without pages whole, and fails with any of its pages', async () => {
  serve({ 'GET /api/bank-transactions': () => json([{ id: 'a' }, { id: 'b' }]) })
  openScreen(<Lines />).unmount()
  serve({
    'GET /api/bank-transactions': ({ path }) =>
      pageOf(path) === 3 ? json({ message: '不行' }, 403) : json({ items: [], pagination: { total_pages: 20 } }),
  })
  openScreen(<Lines />)
  await screen.findByText('失败')
})
