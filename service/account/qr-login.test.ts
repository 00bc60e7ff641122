/*
 * Plays both sides of the QR sign-in against one test house: a computer starts a code and listens
 * on a real WebSocket, while a signed-in phone confirms the code over HTTP. The cases cover
 * delivery in either order and only once, the close codes for channels of no use, and the refusals
 * that a phone gets. All cases share the house and its clock, so each starts its own codes.
 */
import { once } from 'node:events'
import { expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { openHouse } from '../testing/house.ts'
import { isSignedIn } from '../testing/people.ts'
import { listenForSockets } from '../testing/sockets.ts'
import { qrSocket } from './qr-login.ts'

const house = await openHouse()
const address = await listenForSockets(house, [qrSocket])

const initiate = async () => (await house.request('POST /api/auth/qr/initiate')).body
const confirm = async (qrToken: string, phone: { id: string; token: string }) =>
  (await house.request('POST /api/auth/qr/confirm', phone, { qrToken })).status

/** What the computer hears: the messages that it waits for, and whatever follows within a moment. */
async function listen({ qrToken, channelToken }: { qrToken: string; channelToken: string }) {
  const socket = new WebSocket(`${address}/ws/qr_${qrToken}?channelToken=${channelToken}`)
  const heard: { type: string; accessToken: string }[] = []
  // Attached before `open` is awaited, so that a message sent right after the handshake is not
  // missed.
  socket.on('message', (data) => heard.push(JSON.parse(String(data))))
  await once(socket, 'open')
  // With `awaited` at 0 the first wait passes at once, and an empty result means that nothing came
  // within 150 ms.
  const settled = async (awaited = 0) => {
    await vi.waitFor(() => expect(heard.length).toBeGreaterThanOrEqual(awaited))
    await new Promise((done) => setTimeout(done, 150))
    socket.close()
    return heard
  }
  return { settled }
}

it('signs the waiting computer in, whether it listens before the phone confirms or after', async () => {
  const phone = await house.person()
  const early = await initiate()
  const waiting = await listen(early)
  expect(await confirm(early.qrToken, phone)).toBe(200)
  const [message] = await waiting.settled(1)
  expect(message).toMatchObject({ type: 'qr_confirmed', refreshToken: expect.any(String) })
  expect(await isSignedIn(house, message?.accessToken ?? '')).toBe(true)

  const late = await initiate()
  expect(await confirm(late.qrToken, phone)).toBe(200)
  // A wrong channel token must not use up the confirmation either: the next line still collects
  // it.
  expect(await (await listen({ ...late, channelToken: 'guessed' })).settled()).toEqual([])
  expect(await (await listen(late)).settled(1)).toHaveLength(1)
  expect(await (await listen(late)).settled(), 'handed over once').toEqual([])

  const stolen = await initiate()
  expect(await confirm(stolen.qrToken, phone)).toBe(200)
  // No session exists for this code yet, since one is opened only on collection. Ending the others
  // must reach the confirmation all the same.
  await house.request('DELETE /api/auth/profile/sessions', phone, {})
  expect(await (await listen(stolen)).settled(), 'confirmed before the owner ended all other sessions').toEqual([])
})

it('keeps nobody waiting for a code that leads nowhere', async () => {
  const endOf = async ({ qrToken, channelToken }: { qrToken: string; channelToken: string }) => {
    const [code] = await once(new WebSocket(`${address}/ws/qr_${qrToken}?channelToken=${channelToken}`), 'close')
    return code
  }
  const code = await initiate()
  expect(await endOf({ ...code, channelToken: 'guessed' })).toBe(1008)
  // Leaves 200 ms of the code's 300 seconds, so the next socket is accepted first and closed by
  // its timer.
  house.later(299_800)
  expect(await endOf(code), 'expired meanwhile').toBe(1000)
  // Now exactly 300 seconds have passed. The lookup wants an expiry later than now, so the socket
  // is turned away at once.
  house.later(200)
  expect(await endOf(code)).toBe(1008)
})

it('words why a code can no longer be confirmed', async () => {
  const phone = await house.person()
  const { qrToken } = await initiate()
  expect(await confirm('0194f5a2-0000-7000-8000-000000000001', phone)).toBe(404)
  // Either request may win, hence the sort.
  const statuses = await Promise.all([confirm(qrToken, phone), confirm(qrToken, phone)])
  expect(statuses.sort()).toEqual([200, 409])
  const old = await initiate()
  house.later(301_000)
  expect(await confirm(old.qrToken, phone)).toBe(410)
})
