/*
 * Holds the table of ways to get the product, in the order in which the page lists them. It is
 * built once, when the module loads. `DownloadPage` matches its ids against the address and the
 * device, while `usePackages` goes by the links: an empty `href` closes a channel at once, and a
 * `file` makes it ask the server.
 */
import type { Icon } from '@phosphor-icons/react'
import { AndroidLogoIcon } from '@phosphor-icons/react/AndroidLogo'
import { BrowserIcon } from '@phosphor-icons/react/Browser'
import { DeviceMobileIcon } from '@phosphor-icons/react/DeviceMobile'
import { LaptopIcon } from '@phosphor-icons/react/Laptop'
import { WindowsLogoIcon } from '@phosphor-icons/react/WindowsLogo'
import { appStoreId } from '#client/core/settings.ts'
import { siteUrl } from '#client/shell/site-links.ts'
import { landingEntryUrl } from '../regions/entry-links.ts'

export interface DownloadChannel {
  /**
   * Also the key under which `usePackages` files its findings, so it has to be unique. `ios` and
   * `android` must equal the names from `detectDevicePlatform`, or those devices find no channel.
   */
  id: 'web' | 'ios' | 'macos' | 'macos-direct' | 'windows' | 'android'
  icon: Icon
  name: string
  detail: string
  /**
   * Shown as it stands. The file names for Mac and Windows repeat the number, so both have to
   * change together.
   */
  version: string
  /** The oldest system that it runs on. */
  requires: string
  /** Empty until the operator has put it there. */
  href: string
  actionLabel: string
  /** Path of the file that the operator offers, with its checksum beside it. */
  file?: string
}

/**
 * With an empty id `&&` passes the empty value on instead of a link, and both store channels then
 * count as missing.
 */
const appStore = appStoreId && `https://apps.apple.com/cn/app/id${appStoreId}`

/**
 * Makes the path to check and the link to offer from one name, so they can't drift apart.
 * `zelm-current.apk` gives the file `/downloads/zelm-current.apk`, whose checksum is then sought
 * at `/downloads/zelm-current.apk.sha256`.
 */
const offered = (name: string) => {
  const file = `/downloads/${name}`
  return { file, href: siteUrl('website', file) }
}

export const registrationUrl = landingEntryUrl('main', 'register')

export const DownloadChannels: readonly DownloadChannel[] = [
  {
    id: 'web',
    icon: BrowserIcon,
    name: '网页版',
    detail: '功能完整，注册后立即使用，手机浏览器也能打开。',
    version: '无需安装',
    requires: '现代浏览器',
    href: landingEntryUrl('main', 'login'),
    actionLabel: '打开网页版',
  },
  {
    id: 'ios',
    icon: DeviceMobileIcon,
    name: 'iPhone / iPad 客户端',
    detail: appStore
      ? '在 App Store 搜索“Zelmora”，中国大陆商店已开放下载。'
      : '通过 App Store 分发，并由商店自动更新。',
    version: 'App Store 1.0.3',
    requires: 'iOS / iPadOS 15.0 及以上',
    href: appStore,
    actionLabel: '前往 App Store',
  },
  {
    id: 'macos',
    icon: LaptopIcon,
    name: 'Mac 客户端',
    detail: '通过 Mac App Store 分发，并由商店自动更新。',
    version: 'Mac App Store 1.0.1',
    requires: 'macOS 12.0 及以上',
    href: appStore,
    actionLabel: '在 Mac App Store 打开',
  },
  {
    id: 'macos-direct',
    icon: LaptopIcon,
    name: 'Mac 客户端（官网安装包）',
    detail: '经 Apple Developer ID 签名并通过 Apple 公证，拖入“应用程序”文件夹即可安装，无需商店账号。',
    version: '安装包 1.0.6',
    requires: 'macOS 12.0 及以上',
    actionLabel: '下载 Mac 安装包',
    ...offered('zelm-macos-universal-v1.0.6.dmg'),
  },
  {
    id: 'windows',
    icon: WindowsLogoIcon,
    name: 'Windows 客户端',
    detail:
      '公开直接下载。安装包没有 Authenticode 代码签名（证书表为空，也不是自签名），Windows 会把发布者显示为“未知发布者”，SmartScreen 也可能拦截。请先核对本页公布的 SHA-256，再安装。',
    version: '安装包 1.0.6',
    requires: 'Windows 10 / 11 x64',
    actionLabel: '下载 Windows 安装包',
    ...offered('zelm-windows-x64-v1.0.6-setup.exe'),
  },
  {
    id: 'android',
    icon: AndroidLogoIcon,
    name: 'Android 客户端',
    detail: '官方签名的 APK，直接安装，不经过应用商店。',
    version: 'APK 1.0.5',
    requires: 'Android 8.0（API 26）及以上',
    actionLabel: '下载 Android APK',
    ...offered('zelm-current.apk'),
  },
]
