/*
 * Runs the admin pages against served routes and checks what an operator sees. Each test first
 * names its routes with their answers, then opens a page inside an operator context and looks for
 * the text. Where a page has to see a change, the route reads a local variable, so the next
 * request gets a different answer. What was sent is checked through the log that the serving
 * helper returns.
 */
import { screen } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { provideConsolePages } from '#client/shell/menus/console-pages.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { ConsoleCodes } from '#domain/admin/codes.ts'
import { adminScreens } from '../pages.ts'
import Dashboard from './dashboard-page.tsx'
import MailCenter, { formatByteSize } from './mail-page.tsx'
import MonitoringPage from './monitoring-page.tsx'
import SettingsPage from './settings-page.tsx'

// Refused requests are part of several cases, so console errors are silenced. The console's
// screens are registered anew for each test.
beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  provideConsolePages(adminScreens)
})

/**
 * An operator who is not super gets no codes at all, which makes the page read-only. The toaster
 * stands beside the page because messages such as "保存失败" are not in the page's own markup.
 */
const open = (page: React.ReactNode, isSuper = true) =>
  openScreen(
    <OperatorContext value={{ isSuper, codes: isSuper ? ConsoleCodes : [] }}>
      {page}
      <Toaster />
    </OperatorContext>,
  )

/**
 * Values above a thousand let the tests see the grouping commas: 1234567 is expected as
 * "1,234,567".
 */
const stats = {
  total_users: 1234,
  new_users_7d: 0,
  new_users_30d: 30,
  total_workspaces: 5,
  new_workspaces_7d: 1,
  total_entries: 1234567,
  new_entries_7d: 7,
  active_sessions: 3,
  banned_users: 0,
  suspended_workspaces: 2,
}
/**
 * Turns a plain object into the list of key and value entries that the route answers with. What is
 * passed in is spread last and so wins over the defaults: with maintenance_mode true, the other
 * two entries stay as they are.
 */
const settings = (more: object = {}) =>
  Object.entries({ maintenance_mode: false, registration_enabled: true, max_upload_size_bytes: 2621440, ...more }).map(
    ([key, value_json]) => ({ key, value_json }),
  )

it('warns on the first page of what keeps people out, and offers the pages that there are', async () => {
  serve({
    'GET /api/admin/settings': () => json(settings({ maintenance_mode: true, registration_enabled: false })),
    'GET /api/admin/monitoring/overview': () => json({ stats }),
  })
  open(<Dashboard />)
  expect(await screen.findByText('总记账条目 1,234,567')).toBeTruthy()
  const banners = await screen.findAllByRole('status')
  // The text of a banner runs straight into the label of its link, hence no space before "去关闭" and
  // "去开启".
  expect(banners.map(({ textContent }) => textContent)).toEqual([
    '维护模式已开启 — 普通用户当前无法访问 API去关闭',
    '注册功能已关闭 — 新用户无法创建账号去开启',
  ])
  expect(screen.getByText('暂停工作区 2 个')).toBeTruthy()
  expect(screen.getByRole('link', { name: /租户管理/ })).toBeTruthy()
  expect(screen.getByRole('link', { name: /税务规则/ })).toBeTruthy()
})

// The same refusal is met in two ways: the dashboard puts dashes for its figures, while the
// monitoring page has nothing else to show and offers a retry.
it('shows no figures as "—", and an error with a retry where they are the page', async () => {
  const refused = () => json({ code: 'X', message: '统计失败' }, 400)
  serve({ 'GET /api/admin/settings': refused, 'GET /api/admin/monitoring/overview': refused })
  const { unmount } = open(<Dashboard />)
  expect(await screen.findByText('总记账条目 —')).toBeTruthy()
  expect(await screen.findByText('当前在线 Token 数')).toBeTruthy()
  // The first page has to go, or its text and buttons would be searched along with those of the
  // second.
  unmount()
  open(<MonitoringPage />)
  expect(await screen.findByRole('button', { name: '重试' })).toBeTruthy()
})

it('saves each setting by itself, and shows what is stored', async () => {
  // Set by the PUT route and read by the GET route, so "维护中" appears only if the page reads the
  // settings again after saving.
  let isOn = false
  const sent = serve({
    'GET /api/admin/settings': () => json(settings({ maintenance_mode: isOn })),
    'PUT /api/admin/settings/maintenance_mode': () => {
      isOn = true
      return json({ key: 'maintenance_mode', value_json: true })
    },
    'PUT /api/admin/settings/max_upload_size_bytes': () => json({ code: 'X', message: '不行' }, 422),
  })
  const { user } = open(<SettingsPage />)
  await user.click(await screen.findByRole('switch', { name: '维护模式' }))
  expect(await screen.findByText('maintenance_mode 更新成功')).toBeTruthy()
  expect(await screen.findByText('维护中')).toBeTruthy()
  const size = screen.getByLabelText('最大上传文件大小（MB）')
  // The switches have no save button, so the first belongs to the token lifetime and the second,
  // index 1, to the upload limit.
  const save = screen.getAllByRole('button', { name: '保存' })[1] as HTMLButtonElement
  // Zero lies below the range and 501 above it, while a fraction such as 2.5 is allowed.
  for (const [typed, isOff] of [
    ['0', true],
    ['501', true],
    ['2.5', false],
  ] as const) {
    await user.clear(size)
    // An empty field counts as the number 0, which is below the smallest size.
    expect(save.disabled, 'empty').toBe(true)
    await user.type(size, typed)
    expect(save.disabled, typed).toBe(isOff)
  }
  await user.click(save)
  expect(await screen.findByText('保存失败')).toBeTruthy()
  // 2.5 × 1048576 is 2621440, the stored size, so the new and the seen value are equal here. The
  // button is still enabled, as it asks only for a size within the range.
  expect(sent.findLast(({ method }) => method === 'PUT')?.body).toEqual({ value: 2621440, seen: { value: 2621440 } })
})

it('lets an operator without the code read the settings only', async () => {
  serve({ 'GET /api/admin/settings': () => json(settings()) })
  open(<SettingsPage />, false)
  expect((await screen.findByRole<HTMLButtonElement>('switch', { name: '维护模式' })).disabled).toBe(true)
})

// Covers zero, a value that is no number, whole bytes, one decimal, and a size beyond the last
// unit.
it.each([
  [0, '0 B'],
  [Number.NaN, '0 B'],
  [512, '512 B'],
  [1536, '1.5 KB'],
  [1024 ** 6, '1048576.0 TB'],
])('writes %d bytes as %s', (bytes, text) => expect(formatByteSize(bytes)).toBe(text))

it('tells in its own words why there is no mailbox, and shows one without copies', async () => {
  // Flipped before the refresh: the first read gets a 503 with its own message, the next one a
  // mailbox without copies.
  let isSet = false
  serve({
    'GET /api/admin/mail': () =>
      isSet
        ? json({
            domain: 'zelmora.example',
            links: { webmail: 'https://mail.example', administration: null },
            mailbox: { email: 'post@zelmora.example', enabled: true, usedBytes: 512, quotaBytes: 0 },
            client: { hostname: 'imap.example', username: 'post', imapPort: 993, smtpPort: 465 },
            checkedAt: '2026-12-24T00:00:00Z',
            aliases: [{ email: 'a@x', destinations: ['b@x', 'c@x'], canReply: false }],
            replyIdentities: [],
          })
        : json({ error: '未配置邮件服务器' }, 503),
  })
  const { user } = open(<MailCenter />)
  expect(await screen.findByText('未配置邮件服务器')).toBeTruthy()
  isSet = true
  await user.click(screen.getByRole('button', { name: '刷新' }))
  expect(await screen.findByText('512 B / 0 B')).toBeTruthy()
  // With a quota of 0 the used share is capped, so the bar is full and not broken.
  expect(screen.getByRole('progressbar', { name: '邮箱容量使用率' }).getAttribute('aria-valuenow')).toBe('100')
  expect(screen.getByText('未接入副本转送服务')).toBeTruthy()
  expect(screen.getByText('b@x、c@x')).toBeTruthy()
})
