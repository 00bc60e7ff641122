/*
 * Checks that a save based on an outdated reading is refused, for each kind of record in the
 * table. A row makes a record, names its route and gives two differing writes; the one test body
 * sends both with the same reading. The order of the four requests matters, as each is judged
 * against what the earlier ones have stored.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()
const operator = await house.operator()
const ask = (route: string, body?: object) => house.request(route, operator, body)

const faq = { question: '如何开票', answer: '甲', category: '发票', site_key: 'main', is_popular: false, sort_order: 0 }
const module = {
  name: '税',
  category: 'tax',
  content: '甲',
  keywords: [],
  priority: 1,
  is_core: false,
  is_active: true,
}
const provider = { task_type: 'ocr', provider: 'custom', model: '甲', base_url: 'http://127.0.0.1:9/v1' }
const open = { config_options: { auth_mode: 'none' } }
const hero = { subheadline: '', cta_primary: '开始', cta_secondary: '', trust_note: '' }

interface Shared {
  /** Makes the record, and answers it as it is read. */
  make: () => Promise<object>
  /**
   * A function of the record, since its id is known only once make has run; records that exist
   * once ignore it.
   */
  route: (record: { id?: string }) => string
  /** What each of two operators sends. */
  writes: [object, object]
}
/**
 * With a name, one field of the answer is taken, so that what is later sent as seen has the shape
 * of the record and not of its wrapper.
 */
const madeBy = async (route: string, body: object, name?: string) => {
  const answer = await ask(route, body)
  expect(answer.status).toBe(200)
  return name ? answer.body[name] : answer.body
}

// The pairs differ so that a lost write would matter. For the role, the first takes away
// users:manage; the second renames it but still sends the old permissions, which would bring the
// right back unnoticed.
it.each<[string, Shared]>([
  [
    'a role',
    {
      make: () => madeBy('POST /api/admin/roles', { name: 'two', display_name: '甲', permissions: ['users:manage'] }),
      route: ({ id }) => `PUT /api/admin/roles/${id}`,
      writes: [
        { display_name: '甲', permissions: [] },
        { display_name: '乙', permissions: ['users:manage'] },
      ],
    },
  ],
  [
    'a question',
    {
      make: () => madeBy('POST /api/admin/help/faqs', { ...faq, is_published: true }, 'faq'),
      route: ({ id }) => `PUT /api/admin/help/faqs/${id}`,
      writes: [{ answer: '乙' }, { answer: '丙' }],
    },
  ],
  [
    'a prompt',
    {
      make: () => madeBy('POST /api/prompt-modules', module),
      route: ({ id }) => `PUT /api/prompt-modules/${id}`,
      writes: [
        { ...module, content: '乙' },
        { ...module, priority: 2 },
      ],
    },
  ],
  [
    'the front page',
    {
      make: () => madeBy('PUT /api/admin/landing-page', { hero: { ...hero, headline: '甲' } }, 'hero'),
      route: () => 'PUT /api/admin/landing-page',
      writes: [{ hero: { ...hero, headline: '乙' } }, { hero: { ...hero, headline: '丙' } }],
    },
  ],
  [
    'a setting',
    {
      // Nothing is written first, so 30 has to be what the setting reads as in a fresh house.
      make: async () => ({ value: 30 }),
      route: () => 'PUT /api/admin/settings/token_expires_days',
      writes: [{ value: 7 }, { value: 14 }],
    },
  ],
  [
    'the models that companies may use',
    {
      make: () => madeBy('POST /api/admin/ai-config/allowed-models', { allowed_models: ['a'] }),
      route: () => 'POST /api/admin/ai-config/allowed-models',
      writes: [{ allowed_models: [] }, { allowed_models: ['a', 'b'] }],
    },
  ],
  [
    'who does a task',
    {
      make: () => madeBy('POST /api/admin/ai-config/global', { ...provider, ...open }),
      route: () => 'POST /api/admin/ai-config/global',
      writes: [
        { ...provider, ...open, model: '乙' },
        { ...provider, ...open, temperature: 1 },
      ],
    },
  ],
  [
    'an entry of the chain',
    {
      make: () => madeBy('POST /api/admin/ai-config/failover-chain', { ...provider, ...open }),
      route: ({ id }) => `PATCH /api/admin/ai-config/${id}`,
      writes: [{ model: '乙' }, { model: '丙' }],
    },
  ],
])('of two who have read the same, the second writes over nothing unseen: %s', async (_, { make, route, writes }) => {
  const seen = await make()
  const [first, second] = writes
  expect((await ask(route(seen), { ...first, seen })).status).toBe(200)
  // The reading is out of date by now, but what is sent equals what is stored, so a repeated
  // request isn't refused.
  expect((await ask(route(seen), { ...first, seen })).status, 'the same again').toBe(200)
  expect(await ask(route(seen), { ...second, seen })).toMatchObject({
    status: 409,
    body: { code: 'CHANGED_MEANWHILE', message: expect.stringContaining('刚被其他人修改，请核对最新内容后再保存') },
  })
  // Without seen there is nothing to compare, and the write that was just refused goes through.
  expect((await ask(route(seen), second)).status, 'from a caller that has read nothing').toBe(200)
})
