/*
 * Drives four admin pages as a user would, against a served table of answers, and checks both what
 * appears on the screen and what was sent. Each test calls serve before open, because a page reads
 * as soon as it is rendered. The list that serve returns grows with every request, so assertions
 * on it look at order as well as content.
 */
import { fireEvent, screen, within } from '@testing-library/react'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, type SentRequest, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { type ConsoleCode, ConsoleCodes } from '#domain/admin/codes.ts'
import AnnouncementsPage from './announcements-page.tsx'
import AdminDocsPage from './docs-page.tsx'
import AdminHelpPage from './help-page.tsx'
import LandingPageAdminPage from './landing-page.tsx'

// The void matters: Vitest treats a function returned from beforeEach as a cleanup to call, and a
// spy is itself a function.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

/**
 * Renders a page for an operator who is not super, holding every code unless fewer are given. The
 * Toaster stands beside the page because many tests wait for the messages that follow a write.
 */
const open = (page: React.ReactNode, codes: readonly ConsoleCode[] = ConsoleCodes) =>
  openScreen(
    <OperatorContext value={{ isSuper: false, codes }}>
      {page}
      <Toaster />
    </OperatorContext>,
  ).user
/**
 * Waits for the button to appear, so it must be awaited. A string has to match the whole
 * accessible name, a pattern only part of it.
 */
const button = (name: string | RegExp) => screen.findByRole('button', { name })
/**
 * Does not wait: it throws unless the box is already on the screen, so the dialog or page must
 * have been drawn first.
 */
const field = (name: string | RegExp) => screen.getByRole('textbox', { name })
/**
 * Drops the reads and keeps the order of the rest, so an index counts writes only. It returns a
 * new array from what has been sent so far, which is why waiting assertions call it again inside
 * waitFor.
 */
const written = (sent: SentRequest[]) => sent.filter(({ method }) => method !== 'GET')

/**
 * Starts hidden and with sort_order 3, so that both publishing it and emptying its order produce a
 * visible change in what is sent.
 */
const faq = {
  id: 'f1',
  question: '怎么反结账？',
  answer: '重新开启期间。',
  category: '期末',
  site_key: 'main',
  is_popular: false,
  is_published: false,
  sort_order: 3,
  helpful_count: 1,
  not_helpful_count: 0,
}

describe('the help centre', () => {
  // These answers hold no state: after a PUT the list still returns the FAQ as hidden.
  const answers = {
    'GET /api/admin/help/faqs': () => json({ faqs: [faq] }),
    'PUT /api/admin/help/faqs/f1': () => json({ faq }),
    'POST /api/admin/help/faqs': () => json({ faq }),
    'DELETE /api/admin/help/faqs/f1': () => json({ id: 'f1' }),
  }

  it('publishes with one field, and saves a whole form with a whole number in it', async () => {
    const sent = serve(answers)
    const user = open(<AdminHelpPage />)
    await user.click(await button('已隐藏：怎么反结账？'))
    // Cannot come from reading the list again, which goes on saying is_published false.
    expect(await screen.findByText('已发布')).toBeTruthy()
    // Compares the text of the whole element, since the default matcher looks only at an element's
    // own text nodes. The tag check keeps a surrounding element with the same text from counting
    // as a second match, which getByText would reject.
    expect(
      screen.getByText((_, element) => element?.textContent === '0 / 1 / 0' && element.tagName === 'SPAN'),
    ).toBeTruthy()
    await user.click(await button('编辑 怎么反结账？'))
    await user.clear(field('排序'))
    await user.click(await button('保存'))
    // Index 1, as publishing was the first write. The emptied box has to arrive as the number 0,
    // neither as an empty string nor as the former 3.
    await vi.waitFor(() => expect(written(sent)[1]?.body).toMatchObject({ question: faq.question, sort_order: 0 }))
    // An exact match: publishing sends its single field and nothing else of the FAQ.
    expect(written(sent)[0]?.body).toEqual({ is_published: true })
    expect(await screen.findByText('已更新')).toBeTruthy()
  })

  it('deletes after a question that names what goes', async () => {
    const sent = serve(answers)
    const user = open(<AdminHelpPage />)
    await user.click(await button(/更多操作/))
    await user.click(await screen.findByRole('menuitem', { name: '删除' }))
    expect(screen.getByText('即将删除「怎么反结账？」，此操作不可撤销。')).toBeTruthy()
    await user.click(await button('确认删除'))
    expect(await screen.findByText('已删除')).toBeTruthy()
    // Exactly one write in all, so opening the menu and the question sent nothing.
    expect(written(sent).map(({ method }) => method)).toEqual(['DELETE'])
  })

  it('shows whoever may only read no way to write', async () => {
    serve(answers)
    open(<AdminHelpPage />, ['content:read'])
    // Waiting for this button also proves that the row has been drawn; otherwise the absences
    // checked next would hold on a page that is still empty.
    expect((await button('已隐藏：怎么反结账？')).hasAttribute('disabled')).toBe(true)
    for (const name of [/新建/, /编辑/, /更多/]) expect(screen.queryByRole('button', { name })).toBeNull()
  })

  it('asks for tickets by status, and leaves a reply of blanks out', async () => {
    const ticket = {
      id: 't1',
      site_key: 'hk',
      category: 'bug',
      subject: '不能打印',
      description: '第 8 行',
      status: 'open',
    }
    // Answers with the same open ticket whatever status is asked for, so the filter can be judged
    // only by the path that was requested.
    const sent = serve({
      ...answers,
      'GET /api/admin/help/tickets': () => json({ tickets: [{ ...ticket, created_at: '2026-12-01T00:00:00Z' }] }),
      'PUT /api/admin/help/tickets/t1': () => json({ ticket }),
    })
    const user = open(<AdminHelpPage />)
    await user.click(await screen.findByRole('tab', { name: '用户反馈工单' }))
    await user.click(await screen.findByRole('radio', { name: '处理中' }))
    await vi.waitFor(() => expect(sent.at(-1)?.path).toBe('/api/admin/help/tickets?status=in_progress'))
    await user.click(await button('处理 不能打印'))
    // The ticket names no user, and the dialog says so in words.
    expect(screen.getByText(/来自 未知用户/)).toBeTruthy()
    await user.type(field('客服回复'), '   ')
    await user.click(await button('保存'))
    expect(await screen.findByText('已保存')).toBeTruthy()
    // Exact again: a reply of three spaces leaves no reply key behind. The status is open because
    // that is what the ticket holds, although the filter stands at in_progress.
    expect(written(sent)[0]?.body).toEqual({ status: 'open', seen: expect.anything() })
  })

  it('marks words that were looked for in vain three times, and says what is gone', async () => {
    // The count may be text or a number, and both forms must be understood: '3' reaches the mark
    // and 2 stays below it.
    const term = (query: string, search_count: number | string) => ({ site_key: 'main', query, search_count })
    serve({
      ...answers,
      'GET /api/admin/help/feedback': () =>
        json({ feedback: [{ id: 'v1', is_helpful: true, created_at: '2026-12-01T00:00:00Z' }] }),
      'GET /api/admin/help/search-analytics': () => json({ zero_result_queries: [term('红字', '3'), term('年金', 2)] }),
    })
    const user = open(<AdminHelpPage />)
    await user.click(await screen.findByRole('tab', { name: 'FAQ 点赞记录' }))
    expect(await screen.findByText('(已删除)')).toBeTruthy()
    // A string matches whole text only, so this finds a different element from the one in brackets
    // above.
    expect(screen.getByText('已删除')).toBeTruthy()
    await user.click(screen.getByRole('tab', { name: '搜索分析' }))
    expect((await screen.findByText('红字')).className).toContain('warning')
    expect(screen.getByText('年金').className).not.toContain('warning')
    expect(screen.getByText('暂无数据')).toBeTruthy()
  })
})

it('parts tags at the plain comma alone, and refuses what is no web address', async () => {
  const sent = serve({
    'GET /api/admin/doc-articles': () => json({ articles: [] }),
    'POST /api/admin/doc-articles': () => json({ article: {} }),
  })
  const user = open(<AdminDocsPage />)
  await user.click(await button('新建'))
  // The category is set directly on the native select inside the dialog, as it has to be chosen
  // before the form can be saved.
  fireEvent.change(screen.getByRole('dialog').querySelector('select') as HTMLSelectElement, {
    target: { value: 'Tax' },
  })
  await user.type(field(/标题/), '公告')
  // Parting at the plain comma gives four pieces and an empty end; trimming and dropping blanks
  // leaves 税务，申报 and 发票. The full-width comma stays inside the first tag.
  await user.type(field('标签（逗号分隔）'), ' 税务，申报, ,发票,')
  await user.type(field('链接 URL'), 'javascript:alert(1)')
  await user.click(await button('保存'))
  expect(await screen.findByText(/http:\/\/ 或 https:\/\//)).toBeTruthy()
  await user.clear(field('链接 URL'))
  await user.click(await button('保存'))
  expect(await screen.findByText('文章已创建')).toBeTruthy()
  // The array must match in length too, so the save with the refused address sent nothing. An
  // empty address is accepted.
  expect(written(sent).map(({ body }) => body)).toMatchObject([
    { tags: ['税务，申报', '发票'], url: '', sort_order: 0 },
  ])
})

/**
 * Active and not pinned, so the two toggles must send false and true.
 */
const announcement = {
  id: 'a1',
  title: '今晚维护',
  content: '22:00 起',
  type: 'maintenance',
  target: 'all',
  is_active: true,
  is_pinned: false,
  created_at: '2026-12-01T00:00:00Z',
}

it('keeps an announcement that was not published for the next opening, and pages by what the service holds', async () => {
  // Read at each POST, so flipping it later lets the very same dialog succeed on a second try.
  let isRefused = true
  const sent = serve({
    'GET /api/admin/announcements': () => json({ announcements: [announcement], total: 21, limit: 20 }),
    'POST /api/admin/announcements': () =>
      isRefused ? json({ code: 'CONFLICT', message: '稍后再试' }, 409) : json({ announcement }),
    'PATCH /api/admin/announcements/a1': () => json({ announcement }),
  })
  const user = open(<AnnouncementsPage />)
  await user.click(await button('下一页'))
  // 21 announcements at 20 a page make two pages, so one step forward reaches the last.
  expect((await button('下一页')).getAttribute('aria-disabled')).toBe('true')
  await user.click(screen.getByRole('switch', { name: '生效：今晚维护' }))
  await user.click(await button('置顶 今晚维护'))
  await user.click(await button('新建公告'))
  expect((await button('发布')).hasAttribute('disabled')).toBe(true)
  await user.type(field('标题'), '年末安排')
  await user.type(field('内容'), '请提前结账')
  await user.click(await button('取消'))
  await user.click(await button('新建公告'))
  // Cancelling kept the typed title for this opening.
  expect((field('标题') as HTMLInputElement).value).toBe('年末安排')
  await user.click(await button('发布'))
  expect(await screen.findByText('创建失败')).toBeTruthy()
  isRefused = false
  // Nothing is typed again: the refused dialog has stayed open with its text.
  await user.click(await button('发布'))
  expect(await screen.findByText('公告已创建')).toBeTruthy()
  await user.click(await button('新建公告'))
  // After a success the draft is gone and the form begins empty.
  expect((field('标题') as HTMLInputElement).value).toBe('')
  // Cut to three because a fourth write follows, the repeated POST with the same body as the
  // refused one.
  expect(
    written(sent)
      .map(({ body }) => body)
      .slice(0, 3),
  ).toEqual([
    { is_active: false },
    { is_pinned: true },
    { title: '年末安排', content: '请提前结账', type: 'info', target: 'all' },
  ])
})

it('saves each part of the front page by itself, and keeps what is typed in the others', async () => {
  // Begins empty, so the texts first seen are the page's own. Each PUT is merged in, and later
  // reads return it.
  let stored: object = {}
  const sent = serve({
    'GET /api/admin/landing-page': () => json(stored),
    'PUT /api/admin/landing-page': ({ body }) => {
      stored = { ...stored, ...(body as object) }
      return json(stored)
    },
  })
  const user = open(<LandingPageAdminPage />)
  // Expects a backslash followed by an n, two characters, and not a real line break.
  expect((await screen.findByRole<HTMLInputElement>('textbox', { name: /大标题/ })).value).toContain('，\\n让')
  expect(screen.getByText('暂无评价，点击下方按钮添加')).toBeTruthy()
  const names = field(/客户名称/)
  // Mixes four separators (comma, full-width comma, 、 and line break) and ends in empty pieces;
  // five names should remain. The element is held in a variable, so the later checks also show
  // that the same box is still in use.
  fireEvent.change(names, { target: { value: '甲,乙，丙、丁\n戊,,' } })
  await user.clear(field('数值 1'))
  // A lone space counts as no value, which keeps the figures from being saved.
  await user.type(field('数值 1'), ' ')
  expect((await button('保存指标')).hasAttribute('disabled')).toBe(true)
  await user.click(await button('保存 Hero'))
  expect(await screen.findByText('前台内容已更新')).toBeTruthy()
  expect((names as HTMLTextAreaElement).value).toContain('甲')
  await user.click(await button('保存 Trust Bar'))
  await vi.waitFor(() => expect(written(sent)).toHaveLength(2))
  await vi.waitFor(() => expect((names as HTMLTextAreaElement).value).toBe('甲、乙、丙、丁、戊'))
  // The page's own saves must not be taken for a colleague's.
  expect(screen.queryByText(/其他人已保存/)).toBeNull()
  // Ten is the limit: the button is disabled after the tenth, and removing one enables it again.
  for (let count = 0; count < 10; count++) await user.click(await button('添加评价'))
  expect((await button('添加评价')).hasAttribute('disabled')).toBe(true)
  await user.click(await button('移除评价 10'))
  expect((await button('添加评价')).hasAttribute('disabled')).toBe(false)
  expect((await button('保存评价')).hasAttribute('disabled')).toBe(true)
  const first = within(screen.getByRole('region', { name: '评价 1' }))
  await user.click(first.getByRole('button', { name: '3 星' }))
  expect(first.getByRole('button', { name: '3 星' }).getAttribute('aria-pressed')).toBe('true')
  // Each save carries its own part and seen, and nothing from the parts still being edited.
  expect(written(sent).map(({ body }) => Object.keys(body as object))).toEqual([
    ['hero', 'seen'],
    ['trustBar', 'seen'],
  ])
  expect(written(sent)[1]?.body).toMatchObject({
    trustBar: { enabled: false, companies: ['甲', '乙', '丙', '丁', '戊'] },
  })
})

it("shows a colleague's words beside those typed for the front page, and saves them then", async () => {
  const items = (value: string) => [{ value, label: '自动化' }]
  let stored = { stats: { items: items('80%') } }
  serve({
    'GET /api/admin/landing-page': () => json(stored),
    'PUT /api/admin/landing-page': ({ body }) => {
      // Stands for a colleague who saves first. A seen value of 80% is refused with 409 while the
      // stored figure moves to 85%; only a write that has seen 85% passes. The comparison is on
      // JSON text, so the order of keys counts.
      const { seen } = body as { seen: unknown }
      if (JSON.stringify(seen) === JSON.stringify({ items: items('85%') })) return json(stored)
      stored = { stats: { items: items('85%') } }
      return json({ code: 'CHANGED_MEANWHILE', message: '前台内容刚被其他人修改' }, 409)
    },
  })
  const user = open(<LandingPageAdminPage />)
  await user.type(await screen.findByRole('textbox', { name: '数值 1' }), '+')
  await user.click(await button('保存指标'))
  expect(await screen.findByText('其他人已保存的内容：85%')).toBeTruthy()
  expect((field('数值 1') as HTMLInputElement).value).toBe('80%+')
  // The second save passes because the page now sends the colleague's 85% as seen, while the typed
  // 80%+ remains in the box.
  await user.click(await button('保存指标'))
  expect(await screen.findByText('前台内容已更新')).toBeTruthy()
})
