/*
 * Drives the users and roles screens as an operator would, against a stubbed service. serve
 * answers by method and path and returns the log of requests, so a test checks both what the
 * screen says and what was sent. open supplies the operator's permissions and a Toaster, without
 * which the success and failure messages would have nowhere to appear. Several stubs read a
 * variable that the test or an earlier request changes, so the order of the steps matters.
 */
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { ConsoleCodes } from '#domain/admin/codes.ts'
import { AdminListPagination } from '../admin-list-pagination.tsx'
import { AdminUserRolesPanel } from './role-holders-panel.tsx'
import RolesPage from './roles-page.tsx'
import UsersPage from './users-page.tsx'

// void discards the spy: Vitest takes a function returned from beforeEach as its teardown, and a
// spy is a function.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

const user = (id: string, more: object = {}) => ({
  id,
  email: `${id}@example.com`,
  name: '',
  is_super_admin: false,
  is_banned: false,
  has_password: true,
  has_wechat: false,
  workspace_count: 2,
  active_sessions: 1,
  created_at: '2026-12-01T00:00:00Z',
  ...more,
})
/**
 * The total can exceed the rows given, which makes a list of many pages out of a single user.
 */
const listOf = (users: object[], total = users.length) => json({ users, total, page: 1, limit: 20 })

/**
 * Whoever is not super holds users:read alone, enough to see the list but not to act on it.
 */
const open = (page: React.ReactNode, isSuper = true) =>
  openScreen(
    <OperatorContext value={{ isSuper, codes: isSuper ? ConsoleCodes : ['users:read'] }}>
      {page}
      <Toaster />
    </OperatorContext>,
  )
const press = (name: string | RegExp, role = 'button') => screen.findByRole(role, { name })

// The flags stand for the two paging buttons in document order, back and then on. An empty list
// has total_pages 0 yet reads 第 1 / 1 页, with both buttons off.
it.each([
  [{ page: 1, total: 0, total_pages: 0 }, '共 0 条，第 1 / 1 页', [true, true]],
  [{ page: 1, total: 21, total_pages: 2 }, '共 21 条，第 1 / 2 页', [true, false]],
  [{ page: 3, total: 5, total_pages: 3 }, '共 5 条，第 3 / 3 页', [false, true]],
])('tells where a list stands as the service does: %o', (pagination, text, disabled) => {
  open(<AdminListPagination pagination={pagination} unit="条" onPageChange={() => undefined} />)
  expect(screen.getByText(text)).toBeTruthy()
  expect(screen.getAllByRole<HTMLButtonElement>('button').map((button) => button.disabled)).toEqual(disabled)
})

it('asks for what was typed from the first page on, and for all again once the field is empty', async () => {
  // A total of 41 at 20 a page makes three pages, so there is a second page to leave before
  // typing.
  const sent = serve({ 'GET /api/admin/users': () => listOf([user('ann')], 41) })
  const { user: person } = open(<UsersPage />)
  await person.click(await press('下一页'))
  await person.type(screen.getByPlaceholderText('搜索邮箱或姓名...'), 'ab')
  await person.clear(screen.getByPlaceholderText('搜索邮箱或姓名...'))
  await vi.waitFor(() => expect(sent.length).toBeGreaterThanOrEqual(4))
  const queries = sent.map(({ path }) => path.split('?')[1])
  // Typing moves from page 2 to page 1 with the first letter. Only the first four requests are
  // compared, so the test does not fix whether clearing the field sends another or reuses the
  // answer already held.
  expect(queries.slice(0, 4)).toEqual(['page=1', 'page=2', 'page=1&search=a', 'page=1&search=ab'])
})

// Page 1 reports 21 rows and so a second page, but by the time page 2 is read only 20 are left and
// it comes back empty. The screen returns to page 1 and shows its earlier answer, total 21
// included, with no third request by then.
it('goes back to the last page that there is when the last row of a page has gone', async () => {
  const sent = serve({
    'GET /api/admin/users': ({ path }) =>
      path.includes('page=2') ? json({ users: [], total: 20, page: 2, limit: 20 }) : listOf([user('ann')], 21),
  })
  const { user: person } = open(<UsersPage />)
  await person.click(await press('下一页'))
  expect(await screen.findByText('共 21 条，第 1 / 2 页')).toBeTruthy()
  expect(sent.map(({ path }) => path.split('?')[1])).toEqual(['page=1', 'page=2'])
})

it('bans after a question, shows it at once, and says twice when it fails', async () => {
  // One flag steers both stubs: while it is true the ban is refused with 409 and the list shows
  // the user as not banned.
  let isRefused = true
  const sent = serve({
    'GET /api/admin/users': () => listOf([user('ann', { is_banned: !isRefused })]),
    'POST /api/admin/users/ann/ban': () =>
      isRefused ? json({ code: 'OWN_ACCOUNT', message: '不能封禁自己的账号' }, 409) : json({ id: 'ann' }),
  })
  const { user: person } = open(<UsersPage />)
  const ban = async () => {
    await person.click(await press(/更多操作/))
    await person.click(await press('封禁', 'menuitem'))
    expect(screen.getByText('封禁后，ann@example.com 将无法登录，所有会话将被清除。')).toBeTruthy()
    await person.click(await press('确认'))
  }
  await ban()
  expect(await screen.findByText('操作失败')).toBeTruthy()
  expect(screen.queryByText('已封禁')).toBeNull()
  // Flipped between the attempts, so the second ban is accepted and the list now reports the user
  // as banned.
  isRefused = false
  await ban()
  expect(await screen.findByText('操作成功')).toBeTruthy()
  expect(await screen.findByText('已封禁')).toBeTruthy()
  expect(pathsOf(sent)).toContain('POST /api/admin/users/ann/ban')
})

it('says which flag is wanted, reads anew who holds it, and offers no erasure of a super-administrator', async () => {
  const holders = 'GET /api/admin/roles/users'
  const sent = serve({
    [holders]: () => json({ admin_users: [] }),
    'GET /api/admin/users': () => listOf([user('ann', { is_super_admin: true })]),
    'POST /api/admin/users/ann/toggle-admin': () => json({ id: 'ann' }),
  })
  // Both panels are mounted together, so that a change made in the one can be seen to refresh the
  // other.
  const { user: person } = open(
    <>
      <UsersPage />
      <AdminUserRolesPanel />
    </>,
  )
  await person.click(await press(/更多操作/))
  // The whole menu is compared, so an erasure entry for a super-administrator would fail here.
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual([
    '切换管理员',
    '重置密码',
    '封禁',
  ])
  await person.click(await press('切换管理员', 'menuitem'))
  expect(screen.getByText('确认移除 ann@example.com 的超级管理员权限？')).toBeTruthy()
  await person.click(await press('确认'))
  // The request states the wanted value instead of asking for a flip: ann is a
  // super-administrator, so false is sent.
  await vi.waitFor(() => expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({ is_super_admin: false }))
  // One read on mounting and one after the change make two.
  await vi.waitFor(() => expect(pathsOf(sent).filter((path) => path === holders)).toHaveLength(2))
})

it('offers no act to whoever may only look', async () => {
  serve({ 'GET /api/admin/users': () => listOf([user('ann')]) })
  open(<UsersPage />, false)
  // Waits for the row first; otherwise the missing button would prove nothing but a list still
  // loading.
  expect(await screen.findAllByText('ann@example.com')).toBeTruthy()
  expect(screen.queryByRole('button', { name: /更多操作/ })).toBeNull()
})

const role = { id: 'r1', name: 'support', display_name: '客服', description: '旧', permissions: ['users:read'] }

it('refuses a wrong key before it asks, and leaves an emptied description out', async () => {
  const sent = serve({
    'GET /api/admin/roles': () =>
      json({
        roles: [
          { ...role, id: 'r0', name: 'super_admin', is_system: true },
          { ...role, is_system: false },
        ],
      }),
    'GET /api/admin/roles/permissions': () =>
      json({ permissions: [{ code: 'users:read', description: '查看' }, { code: 'users:manage' }, { code: 'all' }] }),
    'PUT /api/admin/roles/r1': () => json(role),
  })
  const { user: person } = open(<RolesPage />)
  // Belongs to the system role, which is shown for viewing. The other role supplies the one button
  // named 编辑 that is pressed further down, since the query fails on two matches.
  expect(await press('查看权限')).toBeTruthy()
  await person.click(await press('新建角色'))
  // Breaks the rule twice, by its capital and by its hyphen.
  await person.type(screen.getByRole('textbox', { name: /角色标识/ }), 'Wrong-key')
  await person.type(screen.getByRole('textbox', { name: /显示名称/ }), '名')
  await person.click(await press('创建'))
  expect(await screen.findByText('只允许小写字母、数字和下划线')).toBeTruthy()
  await person.click(await press('取消'))
  await person.click(await press('放弃更改'))

  await person.click(await press('编辑'))
  const dialog = within(screen.getByRole('dialog'))
  // users:read and users:manage fall under one heading, while all has no colon and forms a group
  // under its own name.
  expect(dialog.getAllByRole('heading', { level: 3 }).map(({ textContent }) => textContent)).toEqual(['users', 'all'])
  await person.clear(dialog.getByRole('textbox', { name: /描述/ }))
  await person.click(dialog.getByRole('checkbox', { name: 'users:manage' }))
  await person.click(await press('保存'))
  expect(await screen.findByText('角色更新成功')).toBeTruthy()
  // The save is the only write in the log, which also proves that the wrong key was never sent.
  // The emptied description is absent from the body, and the newly ticked permission follows the
  // one already held.
  expect(sent.filter(({ method }) => method !== 'GET').map(({ body }) => body)).toEqual([
    { display_name: '客服', permissions: ['users:read', 'users:manage'], seen: expect.anything() },
  ])
})

it('goes on from what another operator has saved meanwhile, and keeps what was typed', async () => {
  const before = { ...role, permissions: ['users:read', 'users:manage'] }
  const theirs = { ...role, display_name: '一线客服', permissions: ['users:read'] }
  // What the service holds, replaced by the other operator's version when the first save arrives.
  let stored: object = before
  const sent = serve({
    'GET /api/admin/roles': () => json({ roles: [stored] }),
    'GET /api/admin/roles/permissions': () =>
      json({ permissions: [{ code: 'users:read' }, { code: 'users:manage' }, { code: 'ai:read' }] }),
    'PUT /api/admin/roles/r1': ({ body }) => {
      // Accepts a save only when its seen matches the other operator's version. The first save
      // still carries the old one, so it stores theirs and answers 409. The texts are compared, so
      // the keys must come in the same order too.
      if (JSON.stringify((body as { seen: object }).seen) === JSON.stringify(theirs)) return json(theirs)
      stored = theirs
      return json({ code: 'CHANGED_MEANWHILE', message: '该角色刚被其他人修改' }, 409)
    },
  })
  const { user: person } = open(<RolesPage />)
  await person.click(await press('编辑'))
  const name = await screen.findByRole<HTMLInputElement>('textbox', { name: /显示名称/ })
  await person.clear(name)
  await person.type(name, '客服组')
  await person.click(await press('ai:read', 'checkbox'))
  await person.click(await press('保存'))
  expect(await screen.findByText('其他人已保存的内容：一线客服')).toBeTruthy()
  expect(name.value).toBe('客服组')
  // The other operator removed users:manage and this one never touched it, so the removal stands,
  // while the typed name and the ticked ai:read are kept.
  expect((await press('users:manage', 'checkbox')).getAttribute('aria-checked'), 'what was taken away').toBe('false')
  await person.click(await press('保存'))
  expect(await screen.findByText('角色更新成功')).toBeTruthy()
  const { body } = sent.findLast(({ method }) => method === 'PUT') ?? {}
  // Starting from users:read and users:manage, their removal and this operator's addition leave
  // users:read and ai:read. seen now holds their version, which is why the second save is
  // accepted.
  expect(body).toMatchObject({ display_name: '客服组', permissions: ['users:read', 'ai:read'], seen: theirs })
})
