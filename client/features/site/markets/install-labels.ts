import type { SiteLocale } from '#domain/sites.ts'
import type { InstallLabels } from '../landing/install-command.tsx'

/** What the hero of every regional site says beside its own copy. */
export const RegionalInstallLabels: Readonly<Record<SiteLocale, InstallLabels & { downloadLabel: string }>> = {
  'en-US': {
    installLabel: 'Install the official CLI',
    copyLabel: 'Copy',
    copiedLabel: 'Copied',
    copyAria: 'Copy the NPM install command',
    downloadLabel: 'Download app',
  },
  'zh-CN': {
    installLabel: '安装官方 CLI',
    copyLabel: '复制',
    copiedLabel: '已复制',
    copyAria: '复制 NPM 安装命令',
    downloadLabel: '下载应用',
  },
  'zh-TW': {
    installLabel: '安裝官方 CLI',
    copyLabel: '複製',
    copiedLabel: '已複製',
    copyAria: '複製 NPM 安裝指令',
    downloadLabel: '下載應用',
  },
}
