import { expect, it } from 'vitest'
import type { ConsoleCode } from '#domain/admin/codes.ts'
import { notificationRoute } from '#domain/notifications/notification.ts'
import { openHouse } from '../../testing/house.ts'
import { runJobsDue } from '../jobs/jobs.ts'
import { mailToOperators } from './tell-operators.ts'

const house = await openHouse()

const message = '发票导入后找不到对应的凭证，应该在哪里查看？'
const licence = async (owner: Parameters<typeof house.upload>[0]) => ({
  license_file_url: (await house.upload(owner, '营业执照.pdf', '%PDF-1.7 licence')).url,
})

it.each<[string, string, ConsoleCode | 'super', object | typeof licence]>([
  [
    'an appeal',
    'POST /api/algorithm-appeals',
    'appeals:manage',
    { appeal_type: 'ai_chat_inappropriate', subject: '个税算错了', description: message },
  ],
  ['a licence', 'POST /api/workspace-verifications', 'super', licence],
  [
    'a message to the help centre',
    'POST /api/public/help/tickets',
    'content:manage',
    { site: 'main', category: 'other', subject: '找不到凭证', description: message },
  ],
  ['a policy', 'POST /api/policy-submissions', 'knowledge:manage', { url: 'https://www.gov.cn/new.html' }],
])('tells of %s whoever may decide on it, and nobody else', async (_, route, access, sent) => {
  await house.superuser.query('truncate notifications, outbox, operator_arrivals')
  await house.superuser.query('update users set is_super_admin = false; truncate console_role_holders')
  const decides = await (access === 'super' ? house.operator() : house.operator(access))
  const reads = await house.operator('content:read', 'tenants:manage', 'users:manage')
  const owner = await house.owner()
  const body = typeof sent === 'function' ? await sent(owner) : sent
  expect((await house.request(route, owner, body)).status).toBeLessThan(400)

  const noticesOf = async (id: string) =>
    (await house.superuser.query('select type, title, content from notifications where user_id = $1', [id])).rows
  expect(await noticesOf(reads.id)).toEqual([])
  const [notice] = await noticesOf(decides.id)
  expect(notice.title).toMatch(/^收到新的/)

  await runJobsDue(house.service, [mailToOperators])
  const mails = 'select u.id, subject, text from outbox join users u on u.email = recipient'
  expect((await house.superuser.query(mails)).rows).toEqual([
    {
      id: decides.id,
      subject: `Zelmora：${notice.title}`,
      text: expect.stringContaining(notificationRoute(notice).path ?? '-'),
    },
  ])
})
