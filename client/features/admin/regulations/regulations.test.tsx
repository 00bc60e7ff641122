/*
 * Drives the regulation pages and the policy submissions page as an operator would, against a
 * service answered from memory. Each page test gives serve its answers by method and path, opens
 * the page with open, clicks through by role and name, then reads what was told on screen. The
 * tests that save also look up the POST in the list serve returned and compare its body. The
 * fixtures are shared, so a changed default in change shows up in several tests. One test calls
 * compareLines directly, with no page.
 */
import { screen, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { ConsoleCodes } from '#domain/admin/codes.ts'
import PolicySubmissionsPage from '../policy-leads/policy-submissions-page.tsx'
import { compareLines } from './compare-lines.ts'
import RegulationSourcesPage from './regulation-sources-page.tsx'

/**
 * The operator is super and holds all of ConsoleCodes, so no button is missing for want of a
 * right. Toaster is rendered beside the page because the tests wait for the texts of finished
 * work, which would otherwise have nowhere to appear.
 */
const open = (page: React.ReactNode) =>
  openScreen(
    <OperatorContext value={{ isSuper: true, codes: ConsoleCodes }}>
      {page}
      <Toaster />
    </OperatorContext>,
  )
const pageOf = (total: number) => ({ total, pagination: { page: 1, page_size: 10, total, total_pages: 1 } })

/**
 * The fields given in more are spread last, so they win over the defaults. The three categories,
 * the suggested question and the suggested answer come back in the bodies the hand-off tests
 * expect.
 */
const change = (id: string, more: object = {}) => ({
  id,
  status: 'pending_review',
  title: `原文 ${id}`,
  source_name: '税收政策库',
  source_slug: 'fgk',
  jurisdiction: 'CN-ZJ',
  coverage_categories: ['talent', 'license', 'tax'],
  fetched_url: 'https://www.gov.cn/1.html',
  status_code: 200,
  captured_at: '2026-12-23T01:00:00Z',
  content_hash: 'abc',
  body_preview: '减按 1% 征收',
  previous_body_preview: null,
  diff_added_lines: 1,
  diff_removed_lines: 0,
  suggested_question: '有哪些规定？',
  suggested_answer: '减按 1%。',
  compliance_kb_item_id: null,
  kb_question: null,
  kb_is_published: false,
  ...more,
})
/**
 * A change already handed off, whose entry e1 is published: this makes it one that a new draft may
 * replace.
 */
const old = change('old', { compliance_kb_item_id: 'e1', kb_question: '旧条目', kb_is_published: true })
/**
 * Spreading old also brings its id, title and entry along; what sets this one apart is its
 * source_slug and its question.
 */
const elsewhere = change('other', { ...old, source_slug: 'other', kb_question: '别处的条目' })
const sources = '/api/admin/regulation-sources'
const summary = { enabled_sources: 2, due_sources: 1, pending_candidates: 1 }
/**
 * The status is sent in the query, so one candidates path answers both lists: a request with
 * converted gets the two handed-off changes, and any other gets the single waiting one.
 */
const answers = {
  [`GET ${sources}/health`]: () => json({ summary }),
  [`GET ${sources}/candidates`]: ({ path }: { path: string }) =>
    path.includes('converted')
      ? json({ candidates: [old, elsewhere], ...pageOf(2) })
      : json({ candidates: [change('1')], ...pageOf(1) }),
}

it('marks within a changed paragraph what has changed, figures as a whole', () => {
  // Puts changed pieces in brackets, so that a whole line can be compared as one text.
  const marked = (pieces: { text: string; isChanged: boolean }[]) =>
    pieces.map(({ text, isChanged }) => (isChanged ? `[${text}]` : text)).join('')
  // The percent sign is the same on both sides, yet 75% and 100% must be marked whole, not just
  // their digits. The third paragraph exists only afterwards, so its row has an empty left side.
  const rows = compareLines('一、适用范围\n二、加计扣除 75% 的费用', '一、适用范围\n二、加计扣除 100% 的费用\n三、附则')
  expect(rows.map(({ before, after }) => [marked(before), marked(after)])).toEqual([
    ['一、适用范围', '一、适用范围'],
    ['二、加计扣除 [75%] 的费用', '二、加计扣除 [100%] 的费用'],
    ['', '[三、附则]'],
  ])
})

it('hands a change off as an entry, in place of one from the same source', async () => {
  // The convert answer is spread in beside the shared ones; without it the save would have no
  // answer to succeed with.
  const sent = serve({ ...answers, [`POST ${sources}/candidates/1/convert`]: () => json({ item: {} }) })
  const { user } = open(<RegulationSourcesPage />)
  await user.click(await screen.findByRole('button', { name: /^原文 1/ }))
  await user.click(await screen.findByRole('button', { name: '整理为知识草稿' }))
  const dialog = within(await screen.findByRole('dialog', { name: '整理法规知识草稿' }))
  // The change lists talent before license, but license is what gets preselected, shown as 证照管理
  // here and sent as license below.
  expect(dialog.getByRole('combobox', { name: '知识分类' }).textContent).toBe('证照管理')
  await user.click(dialog.getByRole('combobox', { name: '替代已发布版本' }))
  // Two converted changes were served, but only the one with the source_slug fgk is offered. The
  // entry from the source other must stay out.
  expect(screen.getAllByRole('option').map(({ textContent }) => textContent)).toEqual([
    '不替代，作为新的独立知识条目',
    '旧条目',
  ])
  await user.click(screen.getByRole('option', { name: '不替代，作为新的独立知识条目' }))
  await user.click(dialog.getByRole('button', { name: '创建未发布草稿' }))
  expect(await screen.findByText('已创建法规知识草稿，仍需独立审核和发布')).toBeTruthy()
  // toEqual compares the entire body, so a key naming a replaced entry would fail here, as would
  // an empty date sent as a text instead of null.
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({
    category: 'license',
    question: '有哪些规定？',
    answer: '减按 1%。',
    legal_basis: null,
    effective_date: null,
    tags: [],
  })
})

it('hands a change off as a rule in exact figures, and takes an empty rate for none', async () => {
  const sent = serve({ ...answers, [`POST ${sources}/candidates/1/propose-rule`]: () => json({ rule: {} }) })
  const { user } = open(<RegulationSourcesPage />)
  await user.click(await screen.findByRole('button', { name: /^原文 1/ }))
  await user.click(await screen.findByRole('button', { name: '创建计算规则草稿' }))
  const dialog = within(await screen.findByRole('dialog', { name: '创建计算规则草稿' }))
  // Clearing comes first because some fields start filled: the condition starts as category and
  // goods, and typing would otherwise add to those words.
  const type = async (name: string, text: string) => {
    await user.clear(dialog.getByLabelText(name))
    await user.type(dialog.getByLabelText(name), text)
  }
  await type('规则编号', 'vat.test.rate')
  await type('规则名称', '测试')
  await type('适用条件字段', 'taxpayer_type')
  await type('适用条件值', 'small_scale')
  await type('生效日期', '2027-01-01')
  await type('官方文件名称', '公告')
  await type('文号或具体条款', '第二条')
  await type('创建原因', '来源变更')
  const save = dialog.getByRole('button', { name: '创建未发布规则草稿' })
  // The first save goes out with the rate still empty. It must be refused with a message at the
  // field, not turned into a rate of 0.
  await user.click(save)
  expect(await dialog.findByText('请填写税率')).toBeTruthy()
  // In floating point 5.6 / 100 lands just below 0.056, so the exact 0.056 expected below depends
  // on the rounding in bodyOf. The sample keeps its starting base of 100000, which at 5.6% gives
  // 5600.
  await type('税率（%）', '5.6')
  await user.click(save)
  expect(await screen.findByText('已创建独立计算规则草稿，尚未影响任何计算')).toBeTruthy()
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({
    scope: { jurisdiction: 'CN-ZJ' },
    conditions: [{ field: 'taxpayer_type', operator: 'eq', value: 'small_scale' }],
    calculation: { type: 'percentage', rate: 0.056 },
    priority: 50,
    deterministic_fixtures: [{ context: { taxpayerType: 'small_scale' }, expected_amount: 5600 }],
  })
})

// Each row holds the ticket's status, the service's outcome, the text told and whether the
// duplicate is confirmed. A pending ticket can still come back as duplicate, so the text has to
// follow the answer and not the status.
it.each([
  ['pending', 'accepted', '政策已收录，文档与分块已进入知识库管线', false],
  ['pending', 'duplicate', '该链接已有法规源在跟踪，工单已标记为重复', false],
  ['suspected_duplicate', 'accepted', '政策已收录，文档与分块已进入知识库管线', true],
])('accepts a policy that is %s, and tells that it is %s', async (status, outcome, told, isConfirmed) => {
  const ticket = {
    id: '1',
    status,
    url: 'https://www.gov.cn/1.html',
    submitted_title: '办法',
    submitter_email: 'a@example.com',
    dedup_match: [],
    created_at: '2026-12-23T01:00:00Z',
  }
  const tickets = '/api/admin/policy-submissions'
  const sent = serve({
    [`GET ${tickets}`]: () => json({ tickets: [ticket], ...pageOf(1) }),
    [`POST ${tickets}/1/accept`]: () => json({ status: outcome }),
  })
  const { user } = open(<PolicySubmissionsPage />)
  await user.click(await screen.findByRole('button', { name: '收录 办法' }))
  // With dedup_match empty, the warning still has to read well, so it names 已有政策 and a similarity
  // of 0.00.
  if (isConfirmed) expect(screen.getByText(/^疑似重复：已有政策（相似度 0\.00）/)).toBeTruthy()
  await user.click(await screen.findByRole('button', { name: '确认收录' }))
  expect(await screen.findByText(told)).toBeTruthy()
  // Nothing is typed in the dialog, so these are its starting values: the name is the submitted
  // title, and the flag is true only for the suspected duplicate.
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({
    name: '办法',
    jurisdiction: 'CN',
    categories: ['other'],
    confirmSuspectedDuplicate: isConfirmed,
  })
})

it('goes on with what still waits when the last change of a page is decided', async () => {
  // Eleven changes at ten a page leave exactly one on page 2, so deciding that one empties the
  // page the operator is on.
  let waiting = 11
  serve({
    ...answers,
    [`GET ${sources}/candidates`]: ({ path }) => {
      // Looks for page=2 with its equals sign, which page_size=10 can't match.
      const isSecond = path.includes('page=2')
      const pagination = { page: isSecond ? 2 : 1, page_size: 10, total: waiting, total_pages: waiting > 10 ? 2 : 1 }
      // With 11 waiting the slice keeps one row; after the dismissal it is slice(0, 0), an empty
      // page 2 with total_pages down to 1.
      const candidates = isSecond ? [change('11')].slice(0, waiting - 10) : [change('1')]
      return json({ candidates, total: waiting, pagination })
    },
    [`POST ${sources}/candidates/11/dismiss`]: () => {
      waiting = 10
      return json({ candidate: {} })
    },
  })
  const { user } = open(<RegulationSourcesPage />)
  await user.click(await screen.findByRole('button', { name: '下一页' }))
  await user.click(await screen.findByRole('button', { name: '忽略“原文 11”的本次变更' }))
  // The page must have moved back to 1 by itself; staying on page 2 would show an empty list while
  // ten changes wait.
  expect(await screen.findByText('共 10 项待审核证据，第 1 / 1 页')).toBeTruthy()
  expect(screen.getByRole('button', { name: /^原文 1/ })).toBeTruthy()
})
