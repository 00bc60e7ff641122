/*
 * Runs the workspace store against served answers and checks that its state, the current company
 * id and the tab scope move together. The choice of a first company is tested apart from the
 * store, as a table. The store lives as long as the module, so the tests that use it call
 * `restoreWorkspaces`, which starts again from an empty state. Membership is read in the
 * background, which is why many checks wait for it with `joined` or `eventually`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Workspace } from '#domain/workspaces/api.ts'
import { currentWorkspaceId, storeWorkspaceId } from '../company/current-id.ts'
import { clearTokens, saveTokens } from '../request/tokens.ts'
import { accessToken, json, type SentRequest, serve } from '../testing/service.ts'
import { chooseInitialWorkspace } from './choose.ts'
import { getWorkspaceScope, setWorkspaceScope } from './scope.ts'
import {
  leaveSuspended,
  refreshMember,
  reloadWorkspaces,
  restoreWorkspaces,
  setDefaultWorkspace,
  setWorkspaces,
  switchWorkspace,
  workspaceStore,
} from './store.ts'

/**
 * Only `updated_at` tells two versions of a record apart here, so a test raises it to make a
 * record fresher.
 */
const workspace = (id: string, updated_at = '1') => ({ id, name: id, updated_at }) as Workspace
const none = { deepLinkedWorkspaceId: null, defaultWorkspaceId: null, lastWorkspaceId: null, storedWorkspaceId: null }

// The stored id beats the first open company, the last one beats the stored, the default beats the
// last, and a deep link or the id before a reload beats the default. A hint that is foreign,
// suspended or not eligible is passed over: with default `a` and only b and c eligible, the pick
// is b.
test.each([
  { hints: {}, picks: 'a' },
  { hints: { storedWorkspaceId: 'c' }, picks: 'c' },
  { hints: { storedWorkspaceId: 'c', lastWorkspaceId: 'b' }, picks: 'b' },
  { hints: { lastWorkspaceId: 'b', defaultWorkspaceId: 'c' }, picks: 'c' },
  { hints: { defaultWorkspaceId: 'c', deepLinkedWorkspaceId: 'b' }, picks: 'b' },
  { hints: { defaultWorkspaceId: 'c', idBeforeReload: 'b' }, picks: 'b' },
  { hints: { deepLinkedWorkspaceId: 'foreign', lastWorkspaceId: 'b' }, picks: 'b' },
  { hints: { defaultWorkspaceId: 'a', eligibleWorkspaceIds: ['b', 'c'] }, picks: 'b' },
  { hints: { defaultWorkspaceId: 'a', eligibleWorkspaceIds: [] }, picks: undefined },
  { hints: { defaultWorkspaceId: 'suspended' }, picks: 'a' },
])('of a, b and c, $hints picks $picks', ({ hints, picks }) => {
  // The suspended company stands first in the list, so simply taking the first entry would fail
  // the rows that expect `a`.
  expect(
    chooseInitialWorkspace(
      [{ ...workspace('suspended'), is_suspended: true }, ...['a', 'b', 'c'].map((id) => workspace(id))],
      { ...none, ...hints },
    )?.id,
  ).toBe(picks)
})

/**
 * Repeats the company from the request header, so a check can tell whose membership was read.
 */
const member = ({ headers }: SentRequest) =>
  json({ workspace_id: headers.get('x-workspace-id'), role: 'owner', permissions: ['entries:view'] })
const eventually = (check: () => void) => vi.waitFor(check, { timeout: 20_000 })
/**
 * Restoring and switching both return before the membership has arrived.
 */
const joined = (id: string) => eventually(() => expect(getState().currentMember?.workspace_id).toBe(id))
const { getState } = workspaceStore

// An id left in storage by an earlier test would count as a hint at the next start.
beforeEach(() => {
  clearTokens()
  void saveTokens(accessToken('ann'), 'r1')
  localStorage.removeItem('zelm_workspace_id')
  sessionStorage.clear()
  setWorkspaceScope(null)
})

const twoCompanies = {
  'GET /api/workspaces': () => json([workspace('a'), workspace('b')]),
  'GET /api/auth/profile/preferences': () => json({ preferences: { last_workspace_id: 'b' } }),
  'PUT /api/auth/profile/preferences': () => json({}),
  'GET /api/workspace-members/me': member,
}

test('a user starts in the last company, and a switch takes the membership along', async () => {
  const sent = serve(twoCompanies)
  await restoreWorkspaces('ann')
  await joined('b')
  expect([getWorkspaceScope(), currentWorkspaceId()]).toEqual(['ann:b', 'b'])
  expect(getState().currentMember).toMatchObject({ workspace_id: 'b', user_id: 'ann' })

  switchWorkspace('a')
  expect([getWorkspaceScope(), currentWorkspaceId()]).toEqual(['ann:a', 'a'])
  // The rights held in b must be gone at once, not only when those for a arrive.
  expect(getState().currentMember).toBeNull()
  await joined('a')
  // The membership request and the saved preference go out side by side, so either may be the
  // last. The one without a body falls through to the other.
  await eventually(() =>
    expect(sent.at(-1)?.body ?? sent.at(-2)?.body).toEqual({ preferences: { last_workspace_id: 'a' } }),
  )

  switchWorkspace('unknown')
  expect(getState().currentWorkspace?.id).toBe('a')

  // Another tab of this browser moves on; this page stays with the books it shows.
  localStorage.setItem('zelm_workspace_id', 'b')
  expect(currentWorkspaceId()).toBe('a')
  // Neither does a reload move it, whatever company was the last one anywhere.
  await restoreWorkspaces('ann')
  expect(currentWorkspaceId()).toBe('a')
})

test('an unreadable list is a failure, not an empty account, and leaves the tabs alone', async () => {
  serve({ ...twoCompanies, 'GET /api/workspaces': () => json({}, 403) })
  setWorkspaceScope('ann:b')
  await restoreWorkspaces('ann')
  // The scope is set only after the list has been read, so a failed read leaves `ann:b` standing.
  expect(getState()).toMatchObject({ isLoading: false, workspaces: [], loadError: { status: 403 } })
  expect(getWorkspaceScope()).toBe('ann:b')
})

test('without any company nothing is left of the last one; an accepted invitation leads into the new one', async () => {
  storeWorkspaceId('old')
  let list: Workspace[] = []
  serve({ ...twoCompanies, 'GET /api/workspaces': () => json(list) })
  await restoreWorkspaces('ann')
  expect([currentWorkspaceId(), localStorage.getItem('zelm_workspace_id'), getWorkspaceScope()]).toEqual([
    null,
    null,
    'ann:none',
  ])
  // The handler reads `list` when it answers, so the next request already sees the new company.
  list = [workspace('joined')]
  await reloadWorkspaces('joined')
  expect(getState().currentWorkspace?.id).toBe('joined')
})

test('somebody who was removed leaves the company, and keeps the others', async () => {
  let isMember = true
  serve({
    ...twoCompanies,
    'GET /api/workspace-members/me': (request) =>
      isMember ? member(request) : json({ reason_code: 'MEMBERSHIP_NOT_FOUND' }, 403),
  })
  await restoreWorkspaces('ann')
  await joined('b')
  isMember = false
  // A list without b doesn't remove it by itself. It makes the store ask for the membership again,
  // and the refusal `MEMBERSHIP_NOT_FOUND` then drops the company.
  setWorkspaces([workspace('a')])
  await eventually(() =>
    expect(getState()).toMatchObject({ currentWorkspace: null, currentMember: null, workspaces: [{ id: 'a' }] }),
  )
  expect([currentWorkspaceId(), getWorkspaceScope()]).toEqual([null, 'ann:none'])
})

test('a restore that was overtaken publishes nothing', async () => {
  serve(twoCompanies)
  // Not awaited on purpose: the second call raises the restore counter while the first still waits
  // for its answers, so the first finds its number outdated and returns.
  const first = restoreWorkspaces('ann')
  await restoreWorkspaces(null)
  await first
  expect(getState()).toMatchObject({ userId: null, currentWorkspace: null, isLoading: false })
  expect(getWorkspaceScope()).toBeNull()
})

test('only the latest choice of a default may be taken back', async () => {
  // One status per save, in order. The failure of `a` changes nothing because `b` was chosen
  // since; putting back its previous value would have set null. The third save is the latest when
  // it fails, so `b` returns.
  const answers = [500, 200, 500]
  serve({ ...twoCompanies, 'PUT /api/auth/profile/preferences': () => json({}, answers.shift()) })
  await restoreWorkspaces('ann')
  const outcomes = await Promise.allSettled([setDefaultWorkspace('a'), setDefaultWorkspace('b')])
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'fulfilled'])
  expect(getState().defaultWorkspaceId).toBe('b')
  await expect(setDefaultWorkspace(null)).rejects.toMatchObject({ status: 500 })
  expect(getState().defaultWorkspaceId).toBe('b')
})

test('a pushed list renews the current record only when it is fresher', async () => {
  serve(twoCompanies)
  await restoreWorkspaces('ann')
  const before = getState().currentWorkspace
  // `industry` differs but `updated_at` is still `1`, so the very same object must stay, which
  // `toBe` checks by identity.
  setWorkspaces([workspace('a'), { ...workspace('b'), industry: '零售' } as Workspace])
  expect(getState().currentWorkspace).toBe(before)
  setWorkspaces([workspace('a'), workspace('b', '2')])
  expect(getState().currentWorkspace?.updated_at).toBe('2')
})

test('a company that the platform suspends stays the present one, with its tabs, until it is open again or left', async () => {
  let isSuspended = false
  serve({
    ...twoCompanies,
    'GET /api/workspace-members/me': (request) =>
      isSuspended
        ? json({ code: 'FORBIDDEN', message: '已停用', reason_code: 'WORKSPACE_SUSPENDED' }, 403)
        : member(request),
  })
  await restoreWorkspaces('ann')
  await joined('b')
  isSuspended = true
  await refreshMember()
  expect(getState().currentWorkspace).toMatchObject({ id: 'b', is_suspended: true })
  expect(getWorkspaceScope()).toBe('ann:b')
  // A membership that can be read again is what lifts the mark; no list is fetched for it.
  isSuspended = false
  await refreshMember()
  expect(getState().currentWorkspace).toMatchObject({ id: 'b', is_suspended: false })
  isSuspended = true
  await refreshMember()
  leaveSuspended('b')
  expect([getState().currentWorkspace, currentWorkspaceId(), getWorkspaceScope()]).toEqual([null, null, 'ann:none'])
  // Leaving keeps b in the list with its mark, and a was never touched, so its flag is still
  // undefined.
  expect(getState().workspaces.map(({ id, is_suspended }) => [id, is_suspended])).toEqual([
    ['a', undefined],
    ['b', true],
  ])
})
