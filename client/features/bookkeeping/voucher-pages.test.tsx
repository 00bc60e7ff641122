import { screen } from '@testing-library/react'
import { it } from 'vitest'
import { queryClient } from '#client/core/cache/client.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { voucherPlace } from '#domain/bookkeeping/api.ts'
import { useVoucherPages } from './voucher-pages.ts'

function Host() {
  const { data = [], loadMore } = useVoucherPages({})
  return (
    <button type="button" onClick={loadMore}>
      {data.map(({ entry_number }) => entry_number).join(' ')}
    </button>
  )
}

it('lists every voucher once, also after a page has got more than it can hold', async () => {
  let room = 3
  const vouchers = ['8', '7', '5', '4', '2', '1'].map((entry_number) => ({ entry_date: '2026-12-01', entry_number }))
  serve({
    'GET /api/journal-entries': ({ path }) => {
      const { searchParams } = new URL(path, 'http://localhost')
      const [after, until] = [searchParams.get('after') ?? '9', searchParams.get('until') ?? '']
      const found = vouchers.filter((entry) => voucherPlace(entry) < after && voucherPlace(entry) >= until)
      const [entries, last] = [found.slice(0, room), found[room - 1]]
      return json({ entries, next: last && found.length > room ? voucherPlace(last) : null })
    },
  })
  const { user } = openScreen(<Host />)
  await user.click(await screen.findByText('8 7 5'))
  await screen.findByText('8 7 5 4 2 1')
  vouchers.splice(2, 0, { entry_date: '2026-12-01', entry_number: '6' })
  room = 2
  await queryClient.invalidateQueries({ queryKey: ['journal-entries'] })
  await user.click(await screen.findByText('8 7 6 5 4 2'))
  await screen.findByText('8 7 6 5 4 2 1')
})
