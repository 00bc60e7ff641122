import { qrSignInApi } from '#domain/account/api.ts'
import { readQrLogin } from '#domain/account/qr-login.ts'
import { phoneBridge } from '../platform/bridges.ts'
import { call } from '../request/call.ts'

export const QR_SCAN_TIMEOUT_MS = 20_000

function scanWithin(milliseconds: number): Promise<string> {
  const scanner = phoneBridge()?.scanQrCode
  if (!scanner) return Promise.reject(new Error('当前平台不支持调用相机扫码'))
  return new Promise((done, failed) => {
    const timer = setTimeout(() => failed(new Error('扫码超时，请重试')), milliseconds)
    scanner()
      .then(done, failed)
      .finally(() => clearTimeout(timer))
  })
}

/** Scans the code of a waiting computer and lets it in. Every failure is worded for the person with the phone. */
export async function confirmScannedLogin(): Promise<void> {
  const scanned = await scanWithin(QR_SCAN_TIMEOUT_MS)
  if (!scanned) throw new Error('未能读取二维码内容')
  const login = readQrLogin(scanned)
  if ('problem' in login) throw new Error(login.problem)
  await call(qrSignInApi.confirm, { body: { qrToken: login.qrToken } })
}
