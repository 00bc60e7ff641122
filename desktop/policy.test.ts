/*
 * Checks which folders `LocalPolicy` grants and for what, and that the file functions stay within
 * a folder. It works on a real temporary folder with real links and renames. Each test begins with
 * a fresh tree and without grants, because `beforeEach` also removes the folder in which the
 * policy keeps them. Time is the variable `now`, which a test moves by hand to let a confirmation
 * expire.
 */
import { mkdirSync, realpathSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, beforeEach, expect, it, test } from 'vitest'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { filesWithin, readTextWithin, writeTextWithin } from './folders.ts'
import { LocalPolicy } from './policy.ts'

const folder = temporaryFolder('grants')
afterAll(folder.remove)
/**
 * The temporary path may itself lead through a link; resolved, it can be compared with the
 * canonical paths of the policy.
 */
const place = realpathSync(folder.path)
const books = join(place, 'books')
const secret = join(place, 'secret.txt')
let now = 0
let policy: LocalPolicy

beforeEach(() => {
  for (const name of ['books', 'shell', 'books-2']) rmSync(join(place, name), { recursive: true, force: true })
  mkdirSync(join(books, 'inner'), { recursive: true })
  writeFileSync(join(books, 'inner/contract.txt'), '合同')
  writeFileSync(secret, '密码')
  now = 0
  policy = new LocalPolicy(join(place, 'shell'), () => now)
})
const grant = () => policy.confirmDirectory(policy.preview(books).requestId)

it('grants the real folder behind a link, for reading only, also after a restart', () => {
  symlinkSync(books, join(place, 'books-2'))
  const { requestId, canonicalPath, risk } = policy.preview(join(place, 'books-2/inner/..'))
  expect([canonicalPath, risk]).toEqual([books, 'safe'])
  const granted = { grants: [{ root: books, displayName: 'books', capabilities: ['read'] }] }
  expect(policy.confirmDirectory(requestId)).toEqual(granted)
  // A second policy on the same folder knows the grants only from what the first has stored.
  expect(new LocalPolicy(policy.folder).status()).toEqual(granted)
  expect(() => policy.confirmDirectory(requestId)).toThrow('目录确认已失效')
})

// These meet different objections: `/`, the home and its parent contain the home, `/etc/ssl` lies
// in a system folder, and `place` contains the policy's own folder.
test.each(['/', '/etc', '/etc/ssl', homedir(), join(homedir(), '..'), place])(
  '%s holds too much to be granted',
  (path) => {
    const { requestId, risk, reason } = policy.preview(path)
    expect([risk, reason]).toEqual(['unsafe', expect.any(String)])
    // The preview gives out an id even for a refused folder, so the confirmation has to refuse it
    // as well.
    expect(() => policy.confirmDirectory(requestId)).toThrow(reason)
  },
)

it('grants nothing that has taken the place of the folder which was shown', () => {
  const { requestId } = policy.preview(books)
  renameSync(books, join(place, 'books-2'))
  // The path is still the one that was shown, but it now resolves to `/etc`.
  symlinkSync('/etc', books)
  expect(() => policy.confirmDirectory(requestId)).toThrow('目录可能已被移动')
})

it.each([
  ['a path upwards', '../secret.txt'],
  ['a path from the root', secret],
  ['a link to a file', 'link.txt'],
  ['a link to a folder', 'up/secret.txt'],
  ['a folder', 'inner'],
  ['a pipe of the system', '/dev/stdin'],
])('reads nothing outside a grant: %s', async (_, path) => {
  // Both links lie inside the grant and lead out of it, one to the secret itself and one to the
  // folder above.
  symlinkSync(secret, join(books, 'link.txt'))
  symlinkSync(place, join(books, 'up'))
  await expect(readTextWithin(books, path)).rejects.toThrow()
  await expect(writeTextWithin(books, path, '改')).rejects.toThrow()
  // From its own folder the secret can be read, so the refusals come from the boundary, and the
  // old text shows that no write went through.
  expect(await readTextWithin(place, 'secret.txt')).toBe('密码')
  expect(await filesWithin(books)).toEqual(['inner/contract.txt'])
})

it('reads nothing outside a grant while somebody swaps a folder for a link', async () => {
  writeFileSync(join(place, 'contract.txt'), '密码')
  const [inner, aside] = [join(books, 'inner'), join(books, 'aside')]
  const link = join(books, 'link')
  // Through this link `inner/contract.txt` is the file outside, whose text differs from the one
  // within.
  symlinkSync(place, link)
  let isOver = false
  const swapping = (async () => {
    // The renames are synchronous. The pause after each pair gives the reads a turn in both
    // states, with the real folder in place and with the link.
    while (!isOver) {
      renameSync(inner, aside)
      renameSync(link, inner)
      await new Promise(setImmediate)
      renameSync(inner, link)
      renameSync(aside, inner)
      await new Promise(setImmediate)
    }
  })()
  const read = new Set<string>()
  for (let count = 0; count < 2000; count++) {
    read.add(await readTextWithin(books, 'inner/contract.txt').catch(() => 'refused'))
  }
  isOver = true
  await swapping
  // A read may be refused during a swap. It has to succeed at least once, or the next line would
  // prove nothing.
  expect(read).toContain('合同')
  expect(read).not.toContain('密码')
})

it('raises a capability once for each confirmation, within two minutes', () => {
  grant()
  const raise = () => policy.setCapability(books, 'write', true).grants[0]?.capabilities
  const lower = () => policy.setCapability(books, 'write', false).grants[0]?.capabilities
  expect(raise).toThrow('本地操作确认已失效')
  const { id } = policy.request(books, 'write')
  // The request names no act, so `approve` turns it down, and it is used up all the same.
  expect(policy.approve(id)).toBe(false)
  const { id: second } = policy.request(books, 'write')
  expect([policy.confirm(second), policy.confirm(second)]).toEqual([true, false])
  expect(raise()).toEqual(['read', 'write'])
  expect(lower()).toEqual(['read'])
  expect(raise).toThrow('本地操作确认已失效')
  const { id: late } = policy.request(books, 'write')
  // Two minutes to the millisecond is already too late.
  now += 120_000
  expect(policy.confirm(late)).toBe(false)
  // A confirmation of one capability does not open another in the same folder.
  const { id: other } = policy.request(books, 'execute')
  policy.confirm(other)
  expect(raise).toThrow('本地操作确认已失效')
  expect(() => policy.request(dirname(books), 'write')).toThrow('尚未授权')
})

it('allows one act of the agent once, and only the one that was shown', () => {
  grant()
  const approved = () => {
    const { id } = policy.request(books, 'execute', 'act-1')
    // A request that names an act cannot be turned into a lasting capability.
    expect(policy.confirm(policy.request(books, 'execute', 'act-1').id)).toBe(false)
    expect(policy.approve(id)).toBe(true)
    return id
  }
  const id = approved()
  expect([policy.isApproved(id, 'act-1'), policy.isApproved(id, 'act-1')]).toEqual([true, false])
  expect(policy.isApproved(approved(), 'act-2')).toBe(false)
  expect(policy.isApproved(undefined, 'act-1')).toBe(false)
})
