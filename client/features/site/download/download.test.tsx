/*
 * Checks the device detection against faked user agents, and then the whole page against a small
 * set of served answers. The page test follows one rendering from before the answers to after
 * them, so the order of its checks matters.
 */
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { AuthProvider } from '#client/core/auth/auth-provider.tsx'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { serve } from '#client/core/testing/service.ts'
import DownloadPage from '../download-page.tsx'
import { detectDevicePlatform } from './device.ts'

/**
 * Bears the signs of Android and of HarmonyOS. The detection takes the first sign that fits, and
 * Android stands before HarmonyOS.
 */
const android = 'Mozilla/5.0 (Linux; Android 14) HMSCore'
const mac = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)'
const asDevice = (agent: string) => vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent)

// The document of these tests would take fingers.
Reflect.deleteProperty(Document.prototype, 'ontouchend')
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

it.each([
  [android, 'android'],
  ['Mozilla/5.0 (Phone; HarmonyOS 5.0)', 'harmony'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)', 'ios'],
  [mac, 'macos'],
  ['Mozilla/5.0 (Windows NT 10.0)', 'windows'],
  ['Mozilla/5.0 (X11; Linux x86_64)', 'other'],
])('takes %s for %s', (agent, platform) => {
  asDevice(agent)
  expect(detectDevicePlatform()).toBe(platform)
})

it('takes a Mac with fingers on it for an iPad', () => {
  asDevice(mac)
  // Null is enough, as the detection asks whether the property exists and not what it holds.
  Object.assign(document, { ontouchend: null })
  expect(detectDevicePlatform()).toBe('ios')
  // Left in place, it would make a later test with the Mac's agent see an iPad.
  Reflect.deleteProperty(document, 'ontouchend')
})

/**
 * Makes 64 hex digits, the exact length that `readChecksum` accepts.
 */
const checksum = 'ab'.repeat(32)
const files = '/downloads/zelm-'
const row = (name: string) => {
  // The nearest match is the row. The list around it has the id `channel-list`, which fits the
  // same prefix.
  const entry = screen.getByText(name).closest<HTMLElement>('[id^=channel-]')
  if (!entry) throw new Error(`no row for ${name}`)
  return within(entry)
}
const firstCall = () => document.querySelector('[data-landing-entry=download]')?.textContent

it('offers no package that is missing, and shows each checksum that is one', async () => {
  // The Mac package gets no answer to its HEAD request, and its checksum request yields a web page
  // with a good status.
  serve({
    [`HEAD ${files}current.apk`]: () => new Response(null, { status: 200 }),
    [`HEAD ${files}windows-x64-v1.0.6-setup.exe`]: () => new Response(null, { status: 404 }),
    [`GET ${files}current.apk.sha256`]: () => new Response(`${checksum}  zelm-current.apk\n`),
    [`GET ${files}macos-universal-v1.0.6.dmg.sha256`]: () => new Response('<!doctype html>'),
  })
  asDevice(android)
  openScreen(
    <AuthProvider>
      <DownloadPage />
    </AuthProvider>,
    [],
    { path: '/download?platform=windows' },
  )
  // No answer has been taken in yet, so the channel from the address still leads.
  expect(firstCall()).toBe('下载 Windows 安装包')
  expect(await row('Windows 客户端').findByText('暂未开放下载')).toBeTruthy()
  // Windows is now known to be missing, and the choice falls to the device's own channel.
  expect(firstCall()).toBe('下载 Android APK')
  expect(await row('Android 客户端').findByText(checksum)).toBeTruthy()
  expect(row('Android 客户端').getByText('适合当前设备')).toBeTruthy()
  // Nobody knows whether it is there.
  expect(row('Mac 客户端（官网安装包）').getByRole('link', { name: '下载 Mac 安装包' })).toBeTruthy()
  // The one button is the APK's: the web page sent for the Mac failed the checksum pattern.
  expect(screen.getAllByRole('button', { name: '复制校验值' })).toHaveLength(1)
})
