/*
 * Checks over HTTP how preferences are merged and how typed settings records are limited. Both
 * tests share one server but make their own person, so neither sees what the other saved.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()

it('keeps what two devices change at once, and takes nothing that it does not know', async () => {
  const route = '/api/auth/profile/preferences'
  const user = await house.person()
  const save = (preferences: object) => house.request(`PUT ${route}`, user, { preferences })
  const read = async () => (await house.request(`GET ${route}`, user)).body

  expect(await read()).toEqual({ preferences: {} })
  // Sent together on purpose: a save that read, merged and wrote back could lose one of the two
  // keys.
  const saves = await Promise.all([save({ theme_mode: 'dark' }), save({ font_size: 'large' })])
  expect(saves.map(({ status }) => status)).toEqual([200, 200])
  // The second has a good value beside an unknown key. It must be refused whole, or the last read
  // would show `light`.
  for (const wrong of [{ theme_mode: 'purple' }, { theme_mode: 'light', favourite_colour: 'teal' }]) {
    expect((await save(wrong)).status).toBe(400)
  }
  // Size is judged before content, hence 413 and not the 400 of a wrong value.
  expect((await save({ theme_mode: 'x'.repeat(32 * 1024) })).status).toBe(413)
  expect(await read()).toEqual({ preferences: { theme_mode: 'dark', font_size: 'large' } })
})

it('keeps the records that the client knows, and none that would fill the disk', async () => {
  const user = await house.person()
  const save = async (type: string, settings: object) =>
    (await house.request('POST /api/auth/profile/settings', user, { type, settings })).status
  expect(await save('notification_settings', { frequency: 'daily' })).toBe(200)
  expect(await save('anything_else', {})).toBe(422)
  expect(await save('notification_settings', { more: 'x'.repeat(8 * 1024) })).toBe(413)
})
