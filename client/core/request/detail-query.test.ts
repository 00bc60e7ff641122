/*
 * Checks how errors of different origin are sorted into kinds, and how records and failures are
 * put into one line of text.
 */
import { expect, it } from 'vitest'
import { ApiError } from './api-error.ts'
import { classifyDetailFailure, describeDetailRecord, formatDetailDiagnostics } from './detail-query.ts'

const answered = (status: number, code = 'UNKNOWN_ERROR') => new ApiError('服务说不', { code, status })

// The 500 with `WORKSPACE_MISSING` shows that the code outranks the status. The last two errors
// have no status, so only their words can decide.
it.each<[unknown, string, boolean]>([
  [answered(403), 'forbidden', false],
  [answered(504), 'server', true],
  [answered(500, 'WORKSPACE_MISSING'), 'no_workspace', false],
  [answered(422), 'invalid_id', false],
  [new TypeError('Failed to fetch'), 'network', true],
  [new Error('请求超时，请稍后重试'), 'timeout', true],
  ['', 'unknown', true],
])('takes %s for %s', (error, kind, retryable) => {
  expect(classifyDetailFailure(error)).toMatchObject({ kind, retryable })
})

it('says a lost connection in words for people', () => {
  expect(classifyDetailFailure(new TypeError('Failed to fetch')).reason).toBe('网络连接失败，请检查网络设置')
})

it('names records and failures in one line', () => {
  // Ten characters are cut to eight and an ellipsis.
  expect(describeDetailRecord('0123456789', undefined, '甲公司')).toBe('记录 01234567… · 当前企业 甲公司（编号未知）')
  // Even `undefined` yields a full failure, with a stock reason.
  const failure = classifyDetailFailure(undefined)
  expect(formatDetailDiagnostics('1', 'w', undefined, failure)).toBe(
    'status=无响应 · code=无 · message=服务端未返回可识别的错误信息 · record=1 · workspace=w',
  )
})
