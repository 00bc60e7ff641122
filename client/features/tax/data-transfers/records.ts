import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { dataTransfersApi } from '#domain/tax/data-transfers/api.ts'

const refreshes = ['data-transfers']

export function useDataTransfers() {
  const { may } = usePermissions()
  const isOpen = may(dataTransfersApi.list)
  return { isOpen, ...useRead('data-transfers', dataTransfersApi.list, {}, { enabled: isOpen }) }
}

export const useRegisterTransfer = () =>
  useWrite(dataTransfersApi.create, { action: '登记跨境传输', done: '草稿已创建，等待复核', refreshes })

export const useReviewTransfer = () =>
  useWrite(dataTransfersApi.review, { action: '提交复核', done: '已复核，等待独立批准', isStep: true, refreshes })

export const useApproveTransfer = () =>
  useWrite(dataTransfersApi.approve, {
    action: '批准跨境传输',
    done: '已批准，可以导出证据索引',
    isStep: true,
    refreshes,
  })

export const useExportIndex = () =>
  useWrite(dataTransfersApi.export, {
    action: '导出证据索引',
    done: '证据索引已生成',
    more: '索引全文和审计哈希保存在操作日志中',
    refreshes,
  })
