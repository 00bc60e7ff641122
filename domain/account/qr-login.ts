import { isId } from '../ids.ts'

export const QR_LOGIN_PREFIX = 'zelm://qr-login/'
export const QR_LOGIN_SECONDS = 300

export type ScannedLogin = { qrToken: string } | { problem: string }

/** Reads what a camera found; a problem is worded for the person who holds the phone. */
export function readQrLogin(scanned: string): ScannedLogin {
  if (!scanned.startsWith(QR_LOGIN_PREFIX)) return { problem: '无效的二维码，请扫描 Zelmora登录页面上的二维码' }
  const qrToken = scanned.slice(QR_LOGIN_PREFIX.length).trim()
  return isId(qrToken) ? { qrToken } : { problem: '二维码格式错误' }
}
