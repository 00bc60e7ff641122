/*
 * Pins down how the portal code treats what a model says about a tax page. Action targets go
 * through validatePortalAction, raw replies through parseVisualReply and the two readers, and
 * reported field updates through assertIssuedFieldUpdates. The last test builds questions and
 * reads them back, as somebody answering without a model would. The tests share only the click
 * target, which they copy rather than change.
 */
import { expect, it } from 'vitest'
import { assertIssuedFieldUpdates, type PortalActionTarget, validatePortalAction } from './portal.ts'
import { locatorQuestion, readPortalQuestion, recogniserQuestion } from './portal-questions.ts'
import { parseVisualReply, readPortalObservation, readPortalTarget } from './portal-replies.ts'

const click: PortalActionTarget = {
  kind: 'click',
  target: 'viewport:120,240',
  semantic: '打开财务报表更正',
  expectedPage: '财务报表更正',
}

it.each<[Partial<PortalActionTarget>, string | undefined]>([
  [{}, undefined],
  [{ kind: 'scroll', target: 'delta:0,400' }, undefined],
  [{ kind: 'type', text: '删除申报' }, undefined],
  [{ kind: 'drag' as 'click' }, '不支持的动作类型'],
  [{ kind: 'scroll' }, '不受限的坐标目标'],
  [{ target: 'delta:0,400' }, '不受限的坐标目标'],
  [{ semantic: ' ' }, '用户专属或高风险门户目标'],
  [{ semantic: '点击正式提交按钮' }, '用户专属或高风险门户目标'],
  [{ semantic: '删除申报记录' }, '用户专属或高风险门户目标'],
  [{ expectedPage: '缴款' }, '用户专属或高风险门户目标'],
  [{ semantic: '支 付' }, '用户专属或高风险门户目标'],
  [{ semantic: '确认\u200b提\u3000\n交' }, '用户专属或高风险门户目标'],
  [{ kind: 'type', text: '验证码 1234' }, '用户专属输入内容'],
])('a target with %j is refused: %s', (change, reason) => {
  const action = { ...click, ...change }
  // With toBe the very same object has to come back, so the check may neither copy the target nor
  // tidy it.
  if (reason) expect(() => validatePortalAction(action)).toThrow(reason)
  else expect(validatePortalAction(action)).toBe(action)
})

it('reads a reply strictly, also out of a code fence', () => {
  expect(parseVisualReply('```JSON\n{"page":"首页"}\n```')).toEqual({ page: '首页' })
  // These three are valid JSON, so parsing succeeds and the check for an object has to refuse
  // them.
  for (const other of ['[]', 'null', '3']) expect(() => parseVisualReply(other)).toThrow('视觉 Runtime 未返回对象')
  // Words before the JSON are not cut away as a fence is; the parser's own SyntaxError reaches the
  // caller.
  expect(() => parseVisualReply('好的：{}')).toThrow(SyntaxError)
})

it('keeps of an observation only what it knows, and no more than there is room for', () => {
  const update = { form: '资产负债表', field: '货币资金', portalStatus: '已保存' }
  const tab = { id: 't', page: '首页' }
  // Of the layers, the 7 is dropped, the first text is cut from 400 characters to 200, and eight
  // of the ten texts stay. Three of the four equal tabs stay, so tabs are limited in number but
  // not made unique. Other values of a wrong type, and empty ones, vanish without failing the
  // reading.
  expect(
    readPortalObservation({
      page: 3,
      blockingLayers: ['提示'.repeat(200), 7, ...Array(9).fill('遮罩')],
      timeoutDiagnosis: 'tired',
      authenticated: 'yes',
      timedOut: true,
      tabs: [{ id: '', page: '空' }, 'x', tab, tab, tab, tab],
      selectedDate: '',
      inputDate: '2025-12-31',
      fieldUpdates: [update, { ...update, field: '' }],
    }),
  ).toEqual({
    pageObservation: { page: '未识别页面', blockingLayers: ['提示'.repeat(100), ...Array(7).fill('遮罩')] },
    tabs: [tab, tab, tab],
    timedOut: true,
    inputDate: '2025-12-31',
    fieldUpdates: [{ ...update, note: '' }],
  })
  expect(readPortalTarget({ target: null })).toBeNull()
  expect(readPortalTarget({ ...click, text: '' })).toEqual(click)
})

it('lets a step write back only what was issued for it', () => {
  const issued = { form: '资产负债表', field: '货币资金' }
  assertIssuedFieldUpdates([issued], [issued])
  expect(() => assertIssuedFieldUpdates([{ ...issued, form: '利润表' }], [issued])).toThrow('签发字段范围')
})

it('tells who answers without a model what a question is about', () => {
  const place = { taskId: 'task', runtimeRunId: 'run', screenshot: 'data:image/png;base64,AAAA' }
  const issued = { form: '资产负债表', field: '货币资金' }
  const seen = readPortalQuestion(recogniserQuestion(place, [issued]))
  expect(seen).toMatchObject({ taskId: 'task', runtimeRunId: 'run', actionId: undefined })
  // The function is handed to map without its object, so isIssued has to work without "this".
  expect([issued, { ...issued, field: '存货' }].map(seen.isIssued)).toEqual([true, false])
  expect(readPortalQuestion(locatorQuestion(place, 'save-draft')).actionId).toBe('save-draft')
})
