/*
 * Turns a stored user agent into a short name for people, with a fixed word where nothing is
 * known.
 */
import Bowser from 'bowser'

/** What a person calls the device: "Chrome · Windows", "Safari · iPhone", "本机工具". */
export function deviceLabel({ device, toolWorkspaceId }: { device: string; toolWorkspaceId: string | null }): string {
  if (toolWorkspaceId) return '本机工具'
  if (!device) return '未知设备'
  const { browser, os, platform } = Bowser.parse(device)
  // When both patterns match, MiniProgram wins, and either one replaces the browser's name.
  const messenger = /miniprogram/i.test(device) ? 'MiniProgram' : /micromessenger/i.test(device) ? 'MicroMessenger' : ''
  const machine = platform.model === 'iPhone' || platform.model === 'iPad' ? platform.model : os.name
  return [messenger || browser.name, machine].filter(Boolean).join(' · ') || '未知设备'
}
