import { isJurisdictionCode, type JurisdictionCode } from './config.ts'

export interface JurisdictionSettingsEntry {
  workspaceTitle: string
  workpaperLabel: string
  workpaperHref: `/${string}`
  description: string
}

/** Where the year's tax is prepared in workpapers, and not with the mainland's tools. */
export const JurisdictionSettings = {
  HK: {
    workspaceTitle: '中国香港税务工作区',
    workpaperLabel: '香港利得税工作底稿',
    workpaperHref: '/hk-profits-tax-workpapers',
    description: '香港工作区使用利得税年度工作底稿、证据索引和专业复核流程；内地税种日历不适用。',
  },
  MO: {
    workspaceTitle: '中国澳门税务工作区',
    workpaperLabel: '澳门所得补充税工作底稿',
    workpaperHref: '/mo-complementary-tax-workpapers',
    description: '澳门工作区使用所得补充税年度工作底稿、证据索引和专业复核流程；内地税种日历不适用。',
  },
} as const satisfies Partial<Record<JurisdictionCode, JurisdictionSettingsEntry>>

const entries: Partial<Record<JurisdictionCode, JurisdictionSettingsEntry>> = JurisdictionSettings

/** Null where there are no such workpapers, undefined for what is no jurisdiction. */
export function getJurisdictionSettings(code: JurisdictionCode): JurisdictionSettingsEntry | null
export function getJurisdictionSettings(code: string): JurisdictionSettingsEntry | null | undefined
export function getJurisdictionSettings(code: string): JurisdictionSettingsEntry | null | undefined {
  return isJurisdictionCode(code) ? (entries[code] ?? null) : undefined
}
