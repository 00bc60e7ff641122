import { qrSignInApi } from '#domain/account/api.ts'
import { readQrLogin } from '#domain/account/qr-login.ts'
import { isUserCancellation } from '#domain/failures.ts'
import { phoneBridge } from '../platform/bridges.ts'
import { call } from '../request/call.ts'

export const QR_SCAN_TIMEOUT_MS = 20_000

function scanWithin(milliseconds: number): Promise<string> {
  const scanner = phoneBridge()?.scanQrCode
  if (!scanner) return Promise.reject(new Error('当前平台不支持调用相机扫码'))
  return new Promise((done, failed) => {
    const timer = setTimeout(() => failed(new Error('扫码超时，请重试')), milliseconds)
    scanner({ instructions: '将二维码对准扫描框', inFrame: '将二维码放入框内即可自动识别' })
      .then(done, failed)
      .finally(() => clearTimeout(timer))
  })
}

/** `closed` without a scan, or `empty`: there was a code, but no text in it. */
export type ScanOutcome = 'confirmed' | 'closed' | 'empty'

/** Scans the code of a waiting computer and lets it in. A wrong code and every other failure is worded for people. */
export async function confirmScannedLogin(): Promise<ScanOutcome> {
  const scanned = await scanWithin(QR_SCAN_TIMEOUT_MS).catch((error: unknown) => {
    if (isUserCancellation(error)) return null
    throw error
  })
  if (scanned === null) return 'closed'
  if (!scanned) return 'empty'
  const login = readQrLogin(scanned)
  if ('problem' in login) throw new Error(login.problem)
  await call(qrSignInApi.confirm, { body: { qrToken: login.qrToken } })
  return 'confirmed'
}
