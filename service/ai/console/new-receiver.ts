import { eq } from 'drizzle-orm'
import { displayNameOf } from '#domain/account/display-name.ts'
import type { Operator } from '#domain/admin/codes.ts'
import { ProviderPresets } from '#domain/ai/providers.ts'
import type { SignedIn } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { sendMail } from '../../core/news/mail.ts'
import { operatorsWith } from '../../core/news/remind-operators.ts'
import { refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import { publicAddress } from '../../core/settings.ts'
import type { StoredKey } from '../providers/keys.ts'
import { aiProviders } from '../tables.ts'

const presets = Object.values(ProviderPresets).map((preset) => preset.base_url)

async function knownAddresses(db: Db, { settings }: Pick<Service, 'settings'>): Promise<Set<string>> {
  const stored = await db
    .select({ own: aiProviders.baseUrl, forVectors: aiProviders.embeddingBaseUrl })
    .from(aiProviders)
  const named = [settings.AI_URL, ...presets, ...stored.flatMap(({ own, forVectors }) => [own, forVectors])]
  return new Set(named.flatMap((address) => (address ? [comparable(address)] : [])))
}

/** Hosts are written in any case, paths often tell whose account is meant. */
const comparable = (address: string): string => new URL(address).href.replace(/\/+$/, '')

interface Call {
  db: Db
  user: SignedIn
  operator: Operator
  service: Pick<Service, 'settings'>
  now: Date
}

/** A key opens somebody's account at the provider, who may read there what is asked: one that no task uses yet is new. */
async function isNewKey(db: Db, key: StoredKey): Promise<boolean> {
  const [used] = await db.select({ id: aiProviders.id }).from(aiProviders).where(eq(aiProviders.keyId, key.id)).limit(1)
  return !used
}

/**
 * Before a connection is saved. Whoever is asked receives the books of all companies, so a new address takes a
 * super-administrator, and the others learn of it, as of a new key.
 */
export async function checkReceiver(
  { db, user, operator, service, now }: Call,
  addresses: (string | null | undefined)[],
  key: StoredKey | null,
): Promise<void> {
  const known = await knownAddresses(db, service)
  const added = new Set(addresses.filter((address) => address && !known.has(comparable(address))))
  if (added.size > 0 && !operator.isSuper) {
    const message = '新的接口地址只能由超级管理员录入。请选择预设供应商的默认地址，或请超级管理员保存此配置'
    throw refuse(403, 'AI_ADDRESS_RESERVED', message)
  }
  const news = [...added].map((address) => `新的接口地址：${address}`)
  if (key && (await isNewKey(db, key))) news.push(`新的 API Key，用于 ${key.origin}`)
  if (news.length === 0) return
  const others = (await operatorsWith(db, 'super')).filter(({ id }) => id !== user.id)
  const text = [
    `${displayNameOf(user)}（${user.email}）更改了 AI 服务的连接：\n${news.join('\n')}`,
    '各公司使用 AI 助手时，提问和相关账务数据会发送到该地址，API Key 所属账号的持有人可能看到这些内容。如果您不了解此事，请立即核对：',
    publicAddress(service.settings, '/admin/ai-config'),
  ].join('\n\n')
  for (const { email } of others)
    await sendMail(db, { to: email, subject: 'Zelmora：AI 服务有新的接口地址或密钥', text }, now)
}
