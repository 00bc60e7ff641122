/*
 * Checks the small rules around an account, mostly as tables of input and expected result:
 * allow-list entries, mail times, passwords, second factors, QR codes, notification settings and
 * names. The functions are called directly, without a server or shared state, so each case stands
 * alone.
 */
import { expect, it } from 'vitest'
import { isAllowListEntry } from './allow-list.ts'
import { displayNameOf } from './display-name.ts'
import { initialsOf } from './initials.ts'
import { mailDueAt, normalizeNotificationSettings } from './notifications.ts'
import { passwordStrength } from './password-strength.ts'
import { readQrLogin } from './qr-login.ts'
import { newPasswordProblem } from './rules.ts'
import { cleanSecondFactor, isSecondFactor } from './second-factor.ts'

// Entries are compared as typed, so a leading space or capitals are refused. `/123` already fails
// the pattern, which takes two digits, while `/99` fits it and fails the limit of 32.
it.each([
  ['192.168.1.100', true],
  ['10.0.0.0/24', true],
  ['::1', true],
  ['localhost', true],
  [' 10.0.0.1', false],
  ['LOCALHOST', false],
  ['10.0.0.0/123', false],
  ['10.0.0.0/99', false],
  ['999.1.1.1', false],
  ['fe80::1', false],
  ['a.b.c.d', false],
])('allow-list entry %s: %s', (text, isValid) => expect(isAllowListEntry(text)).toBe(isValid))

// Times are in UTC. Weekly mail leaves on Monday at midnight, and news from exactly that moment
// waits for the next one, seven days later.
it.each([
  ['immediate', '2026-12-23T04:10:00Z', '2026-12-23T04:10:00Z'],
  ['hourly', '2026-12-23T04:10:00Z', '2026-12-23T05:00:00Z'],
  ['daily', '2026-12-23T04:10:00Z', '2026-12-24T00:00:00Z'],
  ['daily', '2026-12-22T23:59:00Z', '2026-12-23T00:00:00Z'],
  ['weekly', '2026-12-23T04:10:00Z', '2026-12-28T00:00:00Z'],
  ['weekly', '2026-12-27T23:00:00Z', '2026-12-28T00:00:00Z'],
  ['weekly', '2026-12-28T00:00:00Z', '2027-01-04T00:00:00Z'],
] as const)('%s news of %s leaves at %s', (frequency, at, due) =>
  expect(mailDueAt(frequency, new Date(at))).toEqual(new Date(due)),
)

// The last two rows mix the same kinds of characters: ten of them give 3, twelve give 4.
it.each([
  ['', 0],
  ['abc', 0],
  ['abcdefgh', 1],
  ['abcdefgh1', 2],
  ['ABCDEFGH', 2],
  ['八个汉字的密码啊', 2],
  ['Abcdefg12!', 3],
  ['Abcdefgh12!?', 4],
])('password %s has strength %i', (password, strength) => expect(passwordStrength(password)).toBe(strength))

// Capitals, digits and signs don't rescue a well-known password, as `Passw0rd!` shows.
it.each([
  ...['12345678', '87654321', 'password1', 'Passw0rd!', 'qwerty123', '1qaz2wsx', '11111111', '12341234', 'Admin@2026'],
  ...['abcd1234', 'woaini520'],
])('password %s is refused as easily guessed', (password) =>
  expect(newPasswordProblem(password)).toContain('容易被猜到'),
)

// No mix of characters is demanded: plain words with spaces pass, and so do eleven digits.
it.each(['一个相当长的密码', 'long enough', 'ein neues Passwort', 'kX7-vbQ2', 'tasse blau 1234', '13800571234'])(
  'password %s may be chosen',
  (password) => expect(newPasswordProblem(password)).toBeUndefined(),
)

it('takes a code of the app or a recovery code as second factor', () => {
  // Spaces and the stray `x` go, but the hyphen stays.
  expect(cleanSecondFactor(' 12 34-56x')).toBe('1234-56')
  expect(cleanSecondFactor('１２３４５６')).toBe('123456')
  expect(isSecondFactor('1234-56')).toBe(true)
  expect(isSecondFactor('1234567')).toBe(false)
  // Eight groups of four letters; the slice cuts off the last hyphen, which leaves 39 characters.
  expect(isSecondFactor('ABCD-'.repeat(8).slice(0, -1))).toBe(true)
})

it('reads the code of a waiting computer and words what is wrong with another', () => {
  const qrToken = '0194F5A2-0000-7000-8000-000000000001'
  expect(readQrLogin(`zelm://qr-login/ ${qrToken} `)).toEqual({ qrToken })
  expect(readQrLogin('zelm://qr-login/abc')).toEqual({ problem: '二维码格式错误' })
  expect(readQrLogin('https://example.com')).toMatchObject({ problem: expect.stringContaining('无效的二维码') })
})

it('fills notification settings with defaults and keeps what it does not know', () => {
  expect(normalizeNotificationSettings('x').frequency).toBe('immediate')
  // `period_closed` isn't given and must come from the defaults, while `later` and `theme` are
  // unknown and must survive.
  const read = normalizeNotificationSettings({ email: { ai_summary: true, later: 1 }, theme: 'new' })
  expect(read).toMatchObject({ theme: 'new', email: { ai_summary: true, period_closed: true, later: 1 } })
})

it('names people who have told no name, and tells them apart by initials', () => {
  expect(['Finance Team', 'finance  team', 'ops', '财务部', '', '🦊 x'].map(initialsOf)).toEqual([
    'FT',
    'FT',
    'O',
    '财',
    'U',
    '🦊X',
  ])
  // An empty name counts as none, just like null.
  expect(displayNameOf({ name: null, email: 'wx@wechat.placeholder' })).toBe('微信用户')
  expect(displayNameOf({ name: '', email: 'ops@example.com' })).toBe('ops')
})
