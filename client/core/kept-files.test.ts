/*
 * Checks that kept files outlive their page but neither a sign-out nor a month of neglect. `begin`
 * stands for a new page: it loads the modules afresh, while the database stays.
 */
import './testing/indexed-db.ts'
import { beforeEach, expect, it, vi } from 'vitest'

/** As after the system has ended the page. */
const begin = async () => {
  // Empties the map of files in memory, which would otherwise answer before the database is asked.
  vi.resetModules()
  return { ...(await import('./kept-files.ts')), ...(await import('./kept-drafts.ts')) }
}

// Only the date is faked; real timers keep the database's work going.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-20') }))

it('keeps a file beyond its page, until it is dropped or somebody signs out', async () => {
  const receipt = new File(['abc'], 'hotel.jpg', { type: 'image/jpeg' })
  const { keepFile } = await begin()
  await keepFile('a', receipt)
  await keepFile('b', receipt)
  const { keptFile, dropFile, forgetDrafts } = await begin()
  const found = await keptFile('a')
  expect([found?.name, found?.type, new TextDecoder().decode(await found?.arrayBuffer())]).toEqual([
    'hotel.jpg',
    'image/jpeg',
    'abc',
  ])
  await dropFile('a')
  expect(await keptFile('a')).toBeUndefined()
  // Only starts the deletion. IndexedDB takes requests for one database in order, so the opening
  // below waits for it.
  forgetDrafts()
  expect(await (await begin()).keptFile('b')).toBeUndefined()
})

it('gives up what has been left for a month', async () => {
  const { keepFile } = await begin()
  await keepFile('old', new File(['a'], 'a.jpg'))
  // 36 days later, beyond the limit of 30. The sweep happens when the next file is kept.
  vi.setSystemTime(new Date('2027-01-25'))
  await keepFile('new', new File(['b'], 'b.jpg'))
  const { keptFile } = await begin()
  expect([await keptFile('old'), (await keptFile('new'))?.name]).toEqual([undefined, 'b.jpg'])
})
