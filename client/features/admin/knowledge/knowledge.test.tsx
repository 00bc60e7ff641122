/*
 * Drives the knowledge page as an operator would, with the service replaced by answers keyed by
 * method and path. `serve` is called before `open`, because the page asks for its data once it is
 * rendered, and it returns the requests received, so that a test can check what was sent as well
 * as what is shown. The cases cover the acts for each state, the bodies of writes, the handling of
 * typed values, the proposed places and an operator who may only read.
 */
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import type { ConsoleCode } from '#domain/admin/codes.ts'
import KnowledgePage from './knowledge-page.tsx'

// Vitest takes a function returned from `beforeEach` for a clean-up; `void` makes sure that the
// spy is not returned.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

/**
 * The defaults describe a draft that is kept out of retrieval. `more` is spread last, so it wins
 * over them, and the question serves as the id unless `more` brings another.
 */
const entry = (question: string, more: object = {}) => ({
  id: question,
  version: 3,
  category: 'labor',
  question,
  answer: '答案',
  legal_basis: null,
  tags: [],
  sort_order: 100,
  authority_reference: null,
  effective_date: null,
  last_reviewed_at: null,
  jurisdiction: null,
  applicability: {},
  review_status: 'draft',
  is_published: false,
  vectorization_status: null,
  is_vectorized: false,
  retrieval_exclusion_reason: 'review_status:draft',
  reviewed_by_actor: null,
  published_by_actor: null,
  legacy_governance_status: null,
  legacy_superseded_by: null,
  legacy_evidence_candidates: [],
  ...more,
})
const reviewed = { review_status: 'reviewed', retrieval_exclusion_reason: 'not_published' }
/**
 * The later key wins, so the null here replaces the `not_published` taken over from `reviewed`.
 */
const published = { ...reviewed, is_published: true, retrieval_exclusion_reason: null, is_vectorized: true }
/**
 * Two entries get plain ids because answers below are keyed by paths that contain them,
 * `/published` and `/draft/review`.
 */
const items = [
  entry('草稿', { id: 'draft' }),
  entry('已审核', reviewed),
  entry('已发布', { ...published, id: 'published' }),
  entry('排队中', { ...published, vectorization_status: 'queued' }),
  entry('逾期', { ...published, retrieval_exclusion_reason: 'review_overdue' }),
]
const base = '/api/admin/compliance-kb'
const nothing = { total: 0, pagination: { page: 1, page_size: 20, total: 0, total_pages: 0 } }
/**
 * A total of 41 at 20 a page makes 3 pages, though five rows are enough for these tests. The
 * quality request fails on purpose: the rest of the page has to work beside it, and the last test
 * looks for its message.
 */
const answers = {
  [`GET ${base}`]: () => json({ items, total: 41, pagination: { page: 1, page_size: 20, total: 41, total_pages: 3 } }),
  [`GET ${base}/quality`]: () => json({ message: '出错了' }, 400),
  [`GET ${base}/quality/feedback`]: () => json({ feedback: [], ...nothing }),
  [`GET ${base}/coverage`]: () => json({ gaps: [] }),
}
/**
 * `isSuper` is false so that the codes alone decide what is offered. The toaster is rendered along
 * with the page because some tests wait for the messages that follow a write.
 */
const open = (codes: ConsoleCode[] = ['knowledge:read', 'knowledge:manage']) =>
  openScreen(
    <OperatorContext value={{ isSuper: false, codes }}>
      <KnowledgePage />
      <Toaster />
    </OperatorContext>,
  )

it.each([
  ['草稿', '审核', ['编辑', '删除']],
  ['已审核', '发布', ['编辑', '删除']],
  ['已发布', undefined, ['撤回', '重新建立索引', '编辑', '删除']],
  ['逾期', undefined, ['撤回', '编辑', '删除']],
])('offers for the entry “%s” the step %s and %j', async (question, next, others) => {
  serve(answers)
  const { user } = open()
  await user.click(await screen.findByRole('button', { name: `${question} 的更多操作` }))
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(others)
  // The menu is closed before the buttons are looked up, since an open modal menu can keep the
  // rest of the page out of role queries.
  await user.keyboard('{Escape}')
  // Both steps are tried for every entry: the expected one must be there exactly once and the
  // other not at all. With `next` undefined, neither may appear.
  for (const step of ['审核', '发布'])
    expect(screen.queryAllByRole('button', { name: `${step} ${question}` })).toHaveLength(step === next ? 1 : 0)
})

it('withdraws an entry by that alone, and decides on the text that was read', async () => {
  const sent = serve({
    ...answers,
    [`PUT ${base}/published`]: () => json(items[1]),
    [`POST ${base}/draft/review`]: () => json(items[1]),
  })
  const { user } = open()
  await user.click(await screen.findByRole('button', { name: '已发布 的更多操作' }))
  await user.click(screen.getByRole('menuitem', { name: '撤回' }))
  await user.click(screen.getByRole('button', { name: '审核 草稿' }))
  expect(await screen.findByText('已审核，可发布')).toBeTruthy()
  // Reads are dropped because the lists are loaded as well. What remains is in the order of the
  // clicks: the withdrawal without a version, then the review with version 3 of the fixture.
  const writes = sent.filter(({ method }) => method !== 'GET').map(({ body }) => body)
  expect(writes).toEqual([{ is_published: false }, { version: 3 }])
})

it('saves tags without blanks, and no restriction that was not chosen', async () => {
  const sent = serve({ ...answers, [`POST ${base}`]: () => json(items[0]) })
  const { user } = open()
  await user.click(await screen.findByRole('button', { name: '新增条目' }))
  const dialog = within(await screen.findByRole('dialog'))
  const save = dialog.getByRole<HTMLButtonElement>('button', { name: '创建草稿' })
  // A single blank fills the field without making the form ready, so the button must stay disabled
  // even once the answer is there.
  await user.type(dialog.getByLabelText(/^问题/), ' ')
  await user.type(dialog.getByLabelText(/^答案/), '六个月')
  expect(save.disabled).toBe(true)
  await user.type(dialog.getByLabelText(/^问题/), '多久？')
  // Tags are split at the ASCII comma. This text gives four pieces, of which the blank one and the
  // empty last one are dropped, while the full-width comma stays inside the second tag.
  await user.type(dialog.getByLabelText(/^标签/), '试用期 , ,合同，劳动法,')
  await user.click(save)
  expect(await screen.findByText('已创建')).toBeTruthy()
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({
    question: '多久？',
    tags: ['试用期', '合同，劳动法'],
    applicability: {},
    jurisdiction: '中国大陆',
    sort_order: 100,
  })
})

it('proposes the places that companies lie in, and says which one nobody knows', async () => {
  // Both places match what is typed but differ in `level`, so the answer holds one that should be
  // proposed and one that should not.
  const items = [
    { code: '3702', name: '青岛市', level: 'prefecture', path: '山东省青岛市' },
    { code: '370202001', name: '青岛路街道', level: 'sub_district', path: '山东省青岛市市南区青岛路街道' },
  ]
  const message = '“青岛路”不是可识别的地区，请从“适用地区”的建议中选择'
  serve({
    ...answers,
    'GET /api/regions/search': () => json({ items }),
    [`POST ${base}`]: () => json({ code: 'UNKNOWN_PLACE', message }, 422),
  })
  const { user } = open()
  await user.click(await screen.findByRole('button', { name: '新增条目' }))
  const dialog = within(await screen.findByRole('dialog'))
  const place = dialog.getByLabelText<HTMLInputElement>(/^适用地区/)
  // `list` is the `datalist` tied to the input. This is a function because the options change when
  // an answer arrives, and they have to be read anew each time.
  const proposed = () => [...(place.list?.options ?? [])].map(({ value }) => value)
  expect(proposed()).toContain('中国大陆')
  await user.clear(place)
  await user.type(place, '青岛')
  await vi.waitFor(() => expect(proposed()).toContain('山东省青岛市'))
  // Both places come in the same answer, so once the city is proposed, a missing sub-district
  // means that it was left out and not that it is still to come.
  expect(proposed().join()).not.toContain('街道')
  await user.type(dialog.getByLabelText(/^问题/), '多久？')
  await user.type(dialog.getByLabelText(/^答案/), '六个月')
  await user.click(dialog.getByRole('button', { name: '创建草稿' }))
  expect(await screen.findByText(message)).toBeTruthy()
})

it('shows a failure as one, and no act to whoever may only read', async () => {
  serve(answers)
  open(['knowledge:read'])
  expect(await screen.findByText('当前没有待处理反馈')).toBeTruthy()
  expect(await screen.findByText(/加载失败/)).toBeTruthy()
  // Absence proves little on a page that is still loading, which is why the waits for loaded texts
  // come first.
  for (const name of ['新增条目', '更新本周复核', '审核 草稿'])
    expect(screen.queryByRole('button', { name })).toBeNull()
})
