/*
 * Checks what reportError tells the user, with the toaster mocked and the clock faked, while the
 * slot for the blocker dialog is the real one. The cases share the record of recent messages in
 * report.ts, so each look through `shown` also moves the clock on.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { toast } from '#client/ui/toaster.tsx'
import { ApiError, refreshUnavailable, sessionExpired, workspaceMissing } from '../request/api-error.ts'
import { registerBlockerFixHandler } from './blocker-slot.ts'
import { reportError } from './report.ts'

vi.mock('#client/ui/toaster.tsx', () => ({ toast: vi.fn() }))

/**
 * The details are spread last, so that a case can replace the code REFUSED.
 */
const refusal = (status: number, message: string, details: { code?: string; reasonCode?: string } = {}) =>
  new ApiError(message, { code: 'REFUSED', status, ...details })

// The faked timers also hold Date.now, by which report.ts measures its quiet time.
beforeAll(() => {
  vi.useFakeTimers()
})

/** Titles of the messages since the last look. */
const shown = () => {
  const titles = vi.mocked(toast).mock.calls.map(([title]) => title)
  vi.mocked(toast).mockClear()
  // Longer than the 3000 ms for which a repeated message is held back, so that one case cannot
  // silence the next.
  vi.advanceTimersByTime(5000)
  return titles
}

// An undefined text means that no message may appear.
test.each([
  ['its own words', refusal(400, '科目已停用'), '科目已停用'],
  ['no code', refusal(400, '科目已停用', { code: 'UNKNOWN_ERROR' }), '请检查填写内容是否正确'],
  ['too long', refusal(422, '长'.repeat(201)), '保存凭证失败，请稍后重试'],
  ['a stack', refusal(500, 'Error: 出错了'), '服务器繁忙，请稍后重试'],
  ['English', refusal(409, 'duplicate key'), '保存凭证失败：数据冲突，请刷新后重试'],
  [
    'a denial',
    refusal(403, 'forbidden', { reasonCode: 'PERMISSION_NOT_GRANTED' }),
    '当前角色没有该操作的权限，请联系管理员在角色中授予。',
  ],
  ['a denial without reason', refusal(403, 'forbidden'), '你没有权限执行此操作'],
  ['a missing record', refusal(404, 'not found'), '凭证不存在或已被删除'],
  ['too large', refusal(413, '413 Payload Too Large'), '保存凭证失败，请稍后重试'],
  ['too often', refusal(429, '操作过于频繁，请稍后再试'), '操作过于频繁，请稍后再试'],
  ['a time-out', new Error('请求超时，请稍后重试'), '保存凭证超时，请检查网络后重试'],
  ['a pulled cable', new TypeError('Failed to fetch'), '网络连接失败，请检查网络设置'],
  ['a cancelled invoice', refusal(409, '发票已取消，不能入账'), '发票已取消，不能入账'],
  ['no company', workspaceMissing(), '请先选择工作区'],
  ['no renewal', refreshUnavailable(), '网络异常，暂时无法刷新登录状态，请稍后重试'],
  ['nothing to say', undefined, '保存凭证失败，请稍后重试'],
  ['an ended session', sessionExpired(), undefined],
  ['a closed picker', new Error('User cancelled photos app'), undefined],
  ['a given-up request', new DOMException('', 'AbortError'), undefined],
])('%s', (_, error, text) => {
  reportError(error, { action: '保存凭证', entity: '凭证' })
  expect(shown()).toEqual(text === undefined ? [] : [text])
})

test('several failures of one kind are told once, and again after a while', () => {
  // Status 500 and 502 end in the same sentence, whatever the action, and the second comes only
  // 1000 ms later.
  reportError(refusal(500, ''), { action: '保存凭证' })
  vi.advanceTimersByTime(1000)
  reportError(refusal(502, ''), { action: '上传文件' })
  expect(shown()).toHaveLength(1)
  // By now 6000 ms have passed since the first message.
  reportError(refusal(500, ''))
  expect(shown()).toHaveLength(1)
})

test('an obstacle goes to the dialog while there is one', () => {
  const blocker = refusal(409, '请先确认税务所在地', { code: 'TAX_LOCATION_CONFIRMATION_REQUIRED' })
  const first = vi.fn()
  const second = vi.fn()
  const leave = registerBlockerFixHandler(first)
  const leaveSecond = registerBlockerFixHandler(second)
  // The second handler has taken the slot, so the first one's leaving must not empty it.
  leave()
  reportError(blocker, { action: '计算增值税' })
  // Held back as a repetition before it reaches the dialog, hence the single call expected below.
  reportError(blocker, { action: '计算增值税' })
  expect(shown()).toEqual([])
  expect(first).not.toHaveBeenCalled()
  expect(second.mock.calls).toEqual([[{ code: blocker.code, message: blocker.message, action: '计算增值税' }]])
  leaveSecond()
  reportError(blocker)
  expect(shown()).toEqual(['请先确认税务所在地'])
})
