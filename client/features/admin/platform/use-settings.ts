import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { systemSettingsApi } from '#domain/admin/platform/settings.ts'
import { failedAs } from '../failed-as.ts'

const family = 'admin-settings'

export const useSystemSettingsQuery = () => useRead(family, systemSettingsApi.list)

/** To be called once for a page, so that the other settings wait while one is saved. */
export const useUpdateSystemSetting = () =>
  useWrite(systemSettingsApi.save, {
    action: '保存系统设置',
    done: '设置已保存',
    more: ({ key }) => `${key} 更新成功`,
    tellFailure: failedAs('保存失败'),
    refreshes: [family],
    recordOf: () => 'settings',
  })
