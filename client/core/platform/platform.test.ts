/*
 * Checks the table of capabilities for a browser, a desktop, a Mac store build and a phone, and
 * how a system is read from the user agent. Each case changes a few inputs of a plain browser and
 * names only the results it cares about.
 */
import { expect, test } from 'vitest'
import { desktopOsFrom, type PlatformInfo, type PlatformInputs, platformCapabilities } from './platform.ts'

/**
 * The system is given as `windows` even here, so the browser case shows that it is dropped without
 * a desktop bridge.
 */
const browser: PlatformInputs = {
  hasDesktopBridge: false,
  nativePlatform: 'web',
  isMacStoreBuild: false,
  desktopOs: 'windows',
}
const desktop = { hasDesktopBridge: true }

test.each<[string, Partial<PlatformInputs>, Partial<PlatformInfo>]>([
  ['browser', {}, { platform: 'web', desktopOs: null, filePicker: 'web', updater: false, icpFilingKind: 'website' }],
  ['desktop', desktop, { platform: 'desktop', desktopOs: 'windows', filePicker: 'desktop', localHarness: true }],
  [
    'Mac store',
    { ...desktop, isMacStoreBuild: true },
    { platform: 'desktop', filePicker: 'unavailable', documentPicker: 'unavailable', updater: false },
  ],
  [
    'phone',
    { nativePlatform: 'ios' },
    { platform: 'ios', isPhoneShell: true, filePicker: 'unavailable', documentPicker: 'web', icpFilingKind: 'app' },
  ],
])('%s', (_, inputs, capabilities) => {
  expect(platformCapabilities({ ...browser, ...inputs })).toMatchObject(capabilities)
})

test('systems are told by the browser’s own words', () => {
  const words = ['Windows NT 10.0', 'Macintosh; Intel Mac OS X', 'X11; Linux x86_64', 'else']
  expect(words.map(desktopOsFrom)).toEqual(['windows', 'macos', 'linux', 'unknown'])
})
