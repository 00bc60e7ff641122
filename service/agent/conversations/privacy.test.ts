/*
 * Checks that what anna tells the assistant stays hers, before the owner of her workspace as well
 * as a colleague in her own role. The setup plants one name in her question, goal, folder and
 * file; the tests then look for it by id, in lists, in the data export and behind the file's
 * address. The routes come from `parts.agent`, so a new one is tried without being named here.
 */
import { expect, it } from 'vitest'
import { parts } from '../../routes.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
const anna = await house.memberOf(owner.workspaceId, 'finance_specialist')
const colleague = await house.memberOf(owner.workspaceId, 'finance_specialist')
/**
 * It has to lead to an action plan as well, since `theirs` takes the id of one from the answer.
 */
const secret = '支付办公费 20 元，今天，无附件，备注给张三的礼物'

const upload = async (name: string) => {
  const body = new FormData()
  body.set('file', new File(['工资 9999 元'], name))
  return (await house.request('POST /api/storage/upload', anna, body)).body.url
}
const attached = await upload('张三的工资.txt')
const { body: told } = await house.request('POST /api/agent/chat', anna, {
  question: secret,
  attachment_urls: [attached],
})
const { body: filed } = await house.request('POST /api/agent/session-folders', anna, { name: secret })
await house.request(`PUT /api/agent/chats/${told.chat_id}/goal`, anna, { objective: secret })
/**
 * By the segment after `/api/agent/`: `/api/agent/chats/:id/goal` splits into '', 'api', 'agent',
 * 'chats', and so on, and place 3 picks the chat's id.
 */
const theirs: Record<string, string> = {
  sessions: told.session_id,
  'session-folders': filed.folder.id,
  chats: told.chat_id,
  runs: told.run_id,
  'action-plans': told.action_plan.id,
}
/**
 * With these the 404 can be put down to whose record it is, not to a body of the wrong shape. A
 * route that takes a body and has no entry here is sent `{}`.
 */
const bodies: Record<string, object> = {
  'POST /api/agent/sessions/:id/fork': { version: 1, chat_id: told.chat_id, request_id: crypto.randomUUID() },
  'PUT /api/agent/chats/:id/goal': { objective: 'x' },
  'PATCH /api/agent/sessions/:id/rename': { custom_name: 'x' },
  'PATCH /api/agent/sessions/:id/pin': { pinned: true },
  'PATCH /api/agent/sessions/:id/move': { folder_id: null },
  'PATCH /api/agent/session-folders/:id': { name: 'x' },
}
const endpoints = parts.agent.map(({ endpoint }) => endpoint)
const routes = endpoints
  .filter(({ path, access }) => path.includes('/:id') && access !== 'anyone')
  .map(({ route, path, body }) => [route, theirs[path.split('/')[3] ?? ''], body && (bodies[route] ?? {})] as const)

it.each(routes)('%s knows nothing of what belongs to somebody else', async (route, id, body) => {
  // Without this a route of an unknown kind would be asked for with an empty id, and its 404 would
  // prove nothing.
  expect(id, 'name here whose id this route takes').toBeDefined()
  const address = route.replace(':id', id ?? '').replace(':chat', told.chat_id)
  for (const stranger of [owner, colleague]) {
    const answer = await house.request(address, stranger, body)
    expect(answer.status, JSON.stringify(answer.body)).toBe(404)
    expect(JSON.stringify(answer.body)).not.toContain('张三')
  }
})

it('lists nothing of it to others either', async () => {
  const lists = endpoints.filter(({ method, path }) => method === 'GET' && !path.includes(':'))
  const told = (who: typeof owner) => Promise.all(lists.map(({ route }) => house.request(route, who)))
  // Her own lists have to show the name first; otherwise its absence from those of the others
  // could just mean that they are empty.
  expect(JSON.stringify(await told(anna))).toContain('张三')
  for (const stranger of [owner, colleague]) expect(JSON.stringify(await told(stranger))).not.toContain('张三')
})

it('leaves conversations out of the export of everybody else, the owner included', async () => {
  const exported = async (who: typeof owner) =>
    JSON.stringify((await house.request('GET /api/auth/profile/data-export', who)).body)
  // Shows that the export has content at all before something is found missing from it.
  expect(await exported(owner)).toContain('"journal_entries"')
  for (const theirs of ['张三', 'agent_question']) expect(await exported(owner)).not.toContain(theirs)
  expect(await exported(anna)).toContain('张三')
})

it('opens a file that was only sent to the assistant, or to nobody yet, for its person alone', async () => {
  for (const url of [attached, await upload('张三的合同.txt')]) {
    const opened = (who: typeof owner) => house.request('POST /api/storage/access-url', who, { url })
    const asked = { question: '写了什么', attachment_urls: [url] }
    expect((await opened(anna)).status).toBe(200)
    for (const stranger of [owner, colleague]) {
      expect((await opened(stranger)).status).toBe(403)
      // Attaching the file to a question of one's own is refused too, or the assistant's answer
      // could tell what the file says.
      expect((await house.request('POST /api/agent/chat', stranger, asked)).status).toBe(422)
    }
  }
})
