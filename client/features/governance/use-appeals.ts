import { usePages } from '#client/core/query/use-pages.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { type AppealStatus, algorithmAppealsApi } from '#domain/governance/appeals.ts'

const family = 'appeals'

/** The newest first, a page more each time that the end comes into view. */
export const useAppeals = (status: AppealStatus | 'all') =>
  usePages(family, { status }, async ({ signal, ...place }) => {
    const query = { ...place, ...(status !== 'all' && { status }) }
    const { appeals: rows, total } = await call(algorithmAppealsApi.list, { query, signal })
    return { rows, total }
  })

export const useSubmitAppeal = () =>
  useWrite(algorithmAppealsApi.submit, {
    action: '提交申诉',
    done: '申诉已提交',
    more: '我们会尽快处理您的申诉',
    refreshes: [family],
  })
