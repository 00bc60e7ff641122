/*
 * Tests the compliance questions as a user meets them: a conversation with its feedback, a failed
 * and a weak answer, the policies of a place, the search, and the hint about a new policy. Each
 * test opens the tab through one helper, which serves empty lists unless told otherwise, and then
 * compares the recorded requests with the screen. The toaster is rendered as well, because some
 * outcomes are told only there.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { BusinessComplianceTab } from './business-compliance-tab.tsx'

const source = {
  id: 's1',
  title: '试用期最长可以约定多久？',
  question: '试用期最长可以约定多久？',
  legal_basis: '《劳动合同法》第十九条',
  authority_reference: 'https://www.gov.cn/law.htm',
  matched_channels: ['lexical'],
  effective_date: '2008-01-01',
}
const reply = {
  session_id: 'c1',
  chat_id: 'x',
  run_id: 'r',
  answer: '最长六个月。',
  confidence: 'high',
  diagnostic_id: 'd1',
}
const item = {
  id: 'k1',
  category: 'labor',
  answer: '三十日。',
  legal_basis: '《劳动合同法》第三十七条',
  effective_date: null,
}

/**
 * A mainland company whose province isn't known. The merge with a test's own company is shallow,
 * so a given jurisdiction_profile replaces this one as a whole.
 */
const mainland = {
  policy_jurisdiction_code: null,
  policy_location_label: '全国',
  policy_location_source: 'jurisdiction_profile',
  jurisdiction_profile: { jurisdiction: 'CN' },
}
/**
 * A test's answers come after the empty defaults and replace them by route. `bodies` returns what
 * was sent to one path, in order, so a comparison also proves that nothing else went there.
 */
const open = (
  answers: Parameters<typeof serve>[0] = {},
  company: object = {},
  permissions = ['ai:use', 'compliance:feedback'],
) => {
  const sent = serve({
    'GET /api/compliance-qa/policies': () => json({ policies: [], total: 0 }),
    'GET /api/compliance-qa/items': () => json({ items: [], total: 0 }),
    ...answers,
  })
  const view = openScreen(
    <>
      <BusinessComplianceTab />
      <Toaster />
    </>,
    permissions,
    { company: { ...mainland, ...company } },
  )
  return { ...view, sent, bodies: (path: string) => sent.filter((one) => one.path === path).map(({ body }) => body) }
}

it('goes on with one conversation until a new one is begun, and takes feedback on each answer', async () => {
  const { user, bodies } = open({
    'POST /api/agent/chat': () => json({ ...reply, sources: [source] }),
    'PATCH /api/compliance-qa/d1/feedback': () => json({ recorded: true }),
  })
  // The field is disabled while an answer is on its way. Waiting until it is free again keeps the
  // next question from being typed into a locked field.
  const ask = async (question: string) => {
    await user.type(screen.getByRole('textbox', { name: '法律问题' }), `${question}{Enter}`)
    await waitFor(() =>
      expect(screen.getByRole<HTMLInputElement>('textbox', { name: '法律问题' }).disabled).toBe(false),
    )
  }
  await ask('试用期多长')
  expect(screen.getByText('高可信度')).toBeTruthy()
  expect(screen.getByRole('link', { name: '查看原文' }).getAttribute('href')).toBe('https://www.gov.cn/law.htm')
  await user.click(screen.getByRole('button', { name: '为什么采用这些依据' }))
  // The reason joins two facts of the source: the channel that matched and the date since which it
  // applies.
  expect(screen.getByText('问题中的关键表述与该依据相符；生效日期 2008-01-01')).toBeTruthy()

  // Done before the second question, while there is a single answer: with two of them this button
  // would be found twice and the query would throw.
  await user.click(screen.getByRole('button', { name: '没有帮助' }))
  await user.click(screen.getByRole('button', { name: '依据可能过期' }))
  expect(await screen.findByText('已记录你的反馈')).toBeTruthy()
  // The id in the path is the diagnostic_id of the answer, and both clicks end in one request.
  expect(bodies('/api/compliance-qa/d1/feedback')).toEqual([
    { user_feedback: 'not_helpful', issue_type: 'stale_knowledge' },
  ])

  await ask('那两年的呢')
  await user.click(screen.getByRole('button', { name: '新对话' }))
  expect([screen.queryByText('会话中'), screen.queryByText('最长六个月。')]).toEqual([null, null])
  await ask('加班费')
  const asked = { module: 'compliance_qa' }
  // The first question opens a conversation, the second carries the session_id from the reply, and
  // the third has none again because a new conversation was begun.
  expect(bodies('/api/agent/chat')).toEqual([
    { ...asked, question: '试用期多长', new_conversation: true },
    { ...asked, question: '那两年的呢', new_conversation: false, session_id: 'c1' },
    { ...asked, question: '加班费', new_conversation: true },
  ])
})

it('keeps a question whose answer failed, and says when nothing was found to rest on', async () => {
  // Read anew at each request, so the same route first refuses and later answers.
  let isDown = true
  const { user } = open({
    'POST /api/agent/chat': () =>
      isDown
        ? json({ code: 'AI_DISABLED', message: '当前工作区已关闭 AI 功能' }, 403)
        : json({ ...reply, confidence: 'low' }),
  })
  const field = screen.getByRole('textbox', { name: '法律问题' })
  await user.type(field, '可以养猫吗{Enter}')
  expect(await screen.findByText(/已关闭 AI 功能/)).toBeTruthy()
  expect(screen.getByText('可以养猫吗')).toBeTruthy()
  isDown = false
  await user.type(field, '办公室可以养猫吗{Enter}')
  expect(await screen.findByText('低可信度')).toBeTruthy()
  expect(screen.getByText('本次未找到足够可靠的依据，因此没有据此作出具体判断。')).toBeTruthy()
  // The second reply brings no sources, so there is nothing whose choice could be explained.
  expect(screen.queryByRole('button', { name: '为什么采用这些依据' })).toBeNull()
})

// Three cases: a mainland company without a known province, one placed in Zhejiang, and one in
// Hong Kong, where no note is expected and the jurisdiction itself becomes the place.
it.each([
  ['尚未识别到省市，当前仅加载全国政策。', 'CN', {}],
  [
    '根据注册地址自动识别；全国及所属省市政策会一并加载。',
    'CN-ZJ',
    { policy_jurisdiction_code: 'CN-ZJ', policy_location_label: '浙江省' },
  ],
  [null, 'HK', { policy_location_label: '香港特别行政区', jurisdiction_profile: { jurisdiction: 'HK' } }],
])('says %s where the policies of %s are shown', async (note, place, company) => {
  const { sent } = open({}, company)
  await screen.findByText('当前筛选下暂无属地政策原文')
  expect(pathsOf(sent)).toContain(`GET /api/compliance-qa/policies?jurisdiction=${place}`)
  // The pattern fits the endings of both notes. Only the first child is compared, so further
  // content in the same element doesn't matter, and a missing note gives null.
  expect(screen.queryByText(/政策(?:会一并加载)?。/)?.firstChild?.textContent ?? null).toBe(note)
})

it('narrows entries and policies together, and links only what opens safely', async () => {
  const { user, sent } = open({
    'GET /api/compliance-qa/items': () =>
      json({
        total: 2,
        items: [
          { ...item, question: '辞职', authority_reference: 'https://www.gov.cn/1.htm' },
          { ...item, id: 'k2', question: '离职', authority_reference: 'http://www.gov.cn/2.htm' },
        ],
      }),
  })
  await user.click(await screen.findByRole('button', { name: /离职/ }))
  // One entry has an https address and the other a plain http one, so a single link means that the
  // second was left out.
  expect(screen.getAllByRole('link', { name: '查看权威原文' })).toHaveLength(1)
  await user.type(screen.getByRole('searchbox'), '工资')
  const narrowed = `q=${encodeURIComponent('工资')}`
  // One request for the entries and one for the policies. A request sent after the first character
  // alone wouldn't contain the whole word and isn't counted.
  await waitFor(() => expect(pathsOf(sent).filter((path) => path.includes(narrowed))).toHaveLength(2))
})

// Runs without permissions: the question field is gone, yet a policy can still be submitted.
it('takes a policy only from a site of the government, and says when it is known', async () => {
  const { user, bodies } = open(
    { 'POST /api/policy-submissions': () => json({ ticket: { id: 't', status: 'duplicate' } }) },
    {},
    [],
  )
  expect(screen.queryByRole('textbox', { name: '法律问题' })).toBeNull()
  await user.click(screen.getByRole('button', { name: '提交政策线索' }))
  const dialog = within(screen.getByRole('dialog'))
  const link = dialog.getByRole('textbox', { name: /政策链接/ })
  await user.click(dialog.getByRole('button', { name: '提交线索' }))
  expect(await dialog.findByText('请填写政策链接')).toBeTruthy()
  // The host is a government site, so it is the missing https that is refused. The message appears
  // without pressing the button again.
  await user.type(link, 'http://www.gov.cn/1.htm')
  expect(await dialog.findByText('仅支持 https 开头的政府网站（*.gov.cn）政策链接')).toBeTruthy()
  await user.clear(link)
  // The scheme is accepted in capitals and the address is sent as typed.
  await user.type(link, 'HTTPS://www.gov.cn/1.htm')
  await user.click(dialog.getByRole('button', { name: '提交线索' }))
  expect(await screen.findByText('该政策已在知识库中，无需重复提交')).toBeTruthy()
  expect(screen.queryByRole('dialog')).toBeNull()
  // A single body shows that neither the empty nor the http attempt reached the service.
  expect(bodies('/api/policy-submissions')).toEqual([{ url: 'HTTPS://www.gov.cn/1.htm' }])
})
