/*
 * Checks that a request which arrives while nobody may manage inquiries is still reported once
 * somebody may. The mail job runs before and after the first operator exists, and the outbox must
 * then hold a single mail that counts both requests.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { mailToOperators } from '../core/news/tell-operators.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()

const send = (company: string) =>
  house.request('POST /api/public/inquiries', undefined, {
    inquiry_type: 'fde_delivery',
    contact_name: '周雨桐',
    company_name: company,
    contact_phone: '13800001111',
    description: '对账',
    contact_consent: true,
  })

it('tells the first operator also of the requests that came before', async () => {
  await send('早来的公司')
  // With nobody to write to, this run must not mark the request as told.
  await runJobsDue(house.service, [mailToOperators])
  await house.operator('inquiries:manage')
  await send('后来的公司')
  await runJobsDue(house.service, [mailToOperators])
  const { rows } = await house.superuser.query('select text from outbox')
  expect(rows).toEqual([{ text: expect.stringContaining('收到 2 条新的合作需求') }])
})
