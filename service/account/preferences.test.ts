import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()

it('keeps what two devices change at once, and takes nothing that it does not know', async () => {
  const route = '/api/auth/profile/preferences'
  const user = await house.person()
  const save = (preferences: object) => house.request(`PUT ${route}`, user, { preferences })
  const read = async () => (await house.request(`GET ${route}`, user)).body

  expect(await read()).toEqual({ preferences: {} })
  const saves = await Promise.all([save({ theme_mode: 'dark' }), save({ font_size: 'large' })])
  expect(saves.map(({ status }) => status)).toEqual([200, 200])
  for (const wrong of [{ theme_mode: 'purple' }, { theme_mode: 'light', favourite_colour: 'teal' }]) {
    expect((await save(wrong)).status).toBe(400)
  }
  expect((await save({ theme_mode: 'x'.repeat(32 * 1024) })).status).toBe(413)
  expect(await read()).toEqual({ preferences: { theme_mode: 'dark', font_size: 'large' } })
})
