/*
 * Tests the finding and adding of partners and departments against a real database, and the
 * partner search through its route. The first and last tests send many calls at once, each in its
 * own transaction, to show that one name leads to one row. Each test works with an owner of its
 * own.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { departmentFor, partnerFor } from './index.ts'

const house = await openHouse()

it('meets each company once, however its name is written and whoever asks at once', async () => {
  const owner = await house.owner()
  const find = (name: string, role: 'customer' | 'supplier' = 'customer', creditCode?: string) =>
    house.database.transact({ workspaceId: owner.workspaceId, userId: owner.id }, (db) =>
      partnerFor(db, { name, role, creditCode }),
    )
  // Ten calls give the name without a code as a supplier, ten give it spaced otherwise with a code
  // as a customer. Whichever comes first, the others must find its row.
  const ids = await Promise.all(
    Array.from({ length: 20 }, (_, i) =>
      i % 2 ? find('禾木（杭州）', 'supplier') : find(' 禾木 (杭州)', 'customer', '91330100MA2H00000X'),
    ),
  )
  expect(new Set(ids).size).toBe(1)
  // The name is known, but under another credit code, so this is a second company.
  const other = await find('禾木（杭州）', 'customer', '91330100MA2H99999X')
  // The code decides over the name, and is compared in upper case.
  const renamed = await find('禾木集团', 'customer', '91330100ma2h00000x')
  expect([other === ids[0], renamed === ids[0]]).toEqual([false, true])
  // Having been met in both roles, the first partner is listed as both, and it has its code even
  // if it was added without one.
  const listed = await house.request('GET /api/partners?is_active=true', owner)
  expect(listed.body).toMatchObject([
    { code: '0001', partner_type: 'both', unified_social_credit_code: '91330100MA2H00000X', is_active: true },
    { code: '0002', partner_type: 'customer' },
  ])
})

it('finds partners by what people know of them, the one that is named in full first', async () => {
  const owner = await house.owner()
  await house.database.transact({ workspaceId: owner.workspaceId, userId: owner.id }, async (db) => {
    await partnerFor(db, { name: '禾木（杭州）家居', role: 'customer', creditCode: '91330100MA2H00000X' })
    await partnerFor(db, { name: '禾木', role: 'supplier' })
    await partnerFor(db, { name: '100%棉', role: 'supplier' })
  })
  const find = async (query: string) =>
    (await house.request(`GET /api/partners?${query}`, owner)).body.map(({ name }: { name: string }) => name)
  // Both names hold the word; the shorter one comes first although it was added later and has the
  // higher code.
  expect(await find('search=禾木')).toEqual(['禾木', '禾木（杭州）家居'])
  // The limit cuts after sorting, so the full name is what remains.
  expect(await find('search=禾木&limit=1')).toEqual(['禾木'])
  // Brackets of either width and spaces are evened out on both sides before they are compared.
  expect(await find('search=(杭州) 家')).toEqual(['禾木（杭州）家居'])
  expect(await find('search=ma2h')).toEqual(['禾木（杭州）家居'])
  expect(await find('search=0003')).toEqual(['100%棉'])
  // The percent sign is meant literally. As a wildcard it would find all three partners.
  expect(await find(`search=${encodeURIComponent('%')}`)).toEqual(['100%棉'])
  expect(await find('search=乙公司')).toEqual([])
})

it('opens a department once, however its name is written and whoever asks at once', async () => {
  const owner = await house.owner()
  const find = (name: string) =>
    house.database.transact({ workspaceId: owner.workspaceId, userId: owner.id }, (db) => departmentFor(db, name))
  const names = [' 研发部 ', '研发 部', '市场部']
  // Each of the three spellings is asked for seven times; the first two differ only in spaces, so
  // two departments remain.
  const ids = await Promise.all(Array.from({ length: 21 }, (_, i) => find(names[i % 3] ?? '')))
  expect(new Set(ids).size).toBe(2)
  const { body } = await house.request('GET /api/departments', owner)
  expect(body.map(({ code }: { code: string }) => code)).toEqual(['0001', '0002'])
})
