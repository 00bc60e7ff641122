import { randomBytes } from 'node:crypto'
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { availableParallelism, totalmem } from 'node:os'
import { join, resolve } from 'node:path'
import { z } from 'zod'

const flag = z.enum(['0', '1']).transform((text) => text === '1')
const port = z.coerce.number().int().min(0).max(65535)
const most = z.coerce.number().int().min(1).max(1_000_000)
const list = z
  .string()
  .default('')
  .transform((text) =>
    text
      .split(',')
      .map((name) => name.trim())
      .filter(Boolean),
  )

/** Half of the processors are left to the database, and each process has room to grow. */
function usualProcesses(): number {
  const memory = Math.min(totalmem(), process.constrainedMemory() || Number.POSITIVE_INFINITY)
  const most = Math.min(4, availableParallelism() / 2, memory / 2 ** 31)
  return Math.max(1, Math.floor(most))
}

/** Every setting of the service, read from the environment. The README's table is checked against this one. */
export const settingsTable = {
  PORT: { schema: port.default(8787), about: 'port that the service listens on' },
  HOST: { schema: z.string().default('127.0.0.1'), about: 'address that it listens on; 0.0.0.0 for all' },
  PROCESSES: {
    schema: z.coerce.number().int().min(1).max(64).default(usualProcesses()),
    about: 'how many processes answer people side by side',
  },
  DATA_DIR: { schema: z.string().default('data'), about: 'folder for the embedded database, files and keys' },
  DOWNLOADS_DIR: {
    schema: z.string().optional(),
    about: "folder with the clients' packages that visitors download; without it, downloads in DATA_DIR",
  },
  DATABASE_URL: {
    schema: z.string().startsWith('postgres').optional(),
    about: 'a PostgreSQL server (15 or later) in place of the embedded one',
  },
  DATABASE_CONNECTIONS: {
    schema: z.coerce.number().int().min(2).optional(),
    about: 'connections of all processes together, at the most',
  },
  CLIENT_DIR: { schema: z.string().optional(), about: 'folder with the built client, by default .build/client' },
  PUBLIC_URL: { schema: z.url().optional(), about: 'address under which people reach the product, for links in mails' },
  API_URL: { schema: z.url().optional(), about: 'address of the service, where it is not the one of PUBLIC_URL' },
  CLIENT_ORIGINS: {
    // Browsers name an origin without the slash at its end.
    schema: list.transform((origins) => origins.map((origin) => origin.replace(/\/+$/, ''))),
    about: 'other origins from which clients call: sites and shells, as scheme://host, separated by commas',
  },
  HELP_HOST: {
    schema: z.string().toLowerCase().optional(),
    about: 'host name of the help centre, where it has one of its own; only help pages are served there',
  },
  COOKIE_DOMAIN: {
    schema: z.string().optional(),
    about: 'domain above all sites of the product, so that a sign-in on one counts on the others',
  },
  TOKEN_SECRET: {
    schema: z.string().min(32).optional(),
    about: 'secret that signs access tokens; without it one is made and kept in DATA_DIR. All processes share one',
  },
  TRUST_PROXY: { schema: flag.default(false), about: '1 behind a reverse proxy that sets X-Forwarded-For itself' },
  MAIL_URL: {
    schema: z
      .string()
      .regex(/^smtps?:\/\//)
      .optional(),
    about: 'mail server as smtp://user:password@host:port; without it mails can be read on the page /mailbox',
  },
  MAIL_FROM: { schema: z.string().default('Zelmora <no-reply@localhost>'), about: 'sender of all mails' },
  MAILBOX_URL: {
    schema: z
      .url()
      .regex(/^imaps?:\/\//)
      .optional(),
    about: "the platform's own mailbox as imaps://user:password@host:port, whose state the console shows",
  },
  MAILBOX_SMTP_PORT: { schema: port.default(465), about: 'port at which mail programs send from that mailbox' },
  MAILBOX_WEB_URL: { schema: z.httpUrl().optional(), about: 'where that mailbox is read in a browser' },
  MAILBOX_ADMIN_URL: { schema: z.httpUrl().optional(), about: 'where its server is administered' },
  MAILBOX_ALIASES: { schema: list, about: 'other addresses whose mail arrives there, separated by commas' },
  MAILBOX_REPLY_ADDRESSES: { schema: list, about: 'addresses from which it may answer, separated by commas' },
  PUSH_URL: {
    schema: z.url().optional(),
    about: 'gateway that hands notifications to phones; without it none are pushed',
  },
  PUSH_KEY: { schema: z.string().optional(), about: 'key for that gateway' },
  ZUZEZU_URL: { schema: z.url().optional(), about: 'the ZuZezu platform, when people may sign in with it' },
  ZUZEZU_CLIENT_ID: { schema: z.string().optional(), about: 'name under which the platform knows this product' },
  ZUZEZU_CLIENT_SECRET: { schema: z.string().optional(), about: 'and the secret that belongs to it' },
  AI_URL: {
    schema: z.url().optional(),
    about: 'an OpenAI-compatible service, such as https://host/v1; without it there is no AI',
  },
  AI_KEY: { schema: z.string().optional(), about: 'key for that service' },
  AI_KEY_SECRET: {
    schema: z.string().min(32).optional(),
    about:
      'secret that seals the keys of AI providers in the database; without it one is made and kept in DATA_DIR. All processes share one',
  },
  AI_MODELS: {
    schema: list,
    about: 'its models, separated by commas; the first is used, and workspaces may choose another',
  },
  AI_CONTEXT_TOKENS: {
    schema: z.coerce.number().int().min(4000).default(128_000),
    about: 'how many tokens these models read at once; what is older in a conversation is summed up',
  },
  AI_EMBEDDING_MODEL: {
    schema: z.string().trim().min(1).optional(),
    about: 'its model that turns learning cases into vectors; without it none are made',
  },
  CNY_PER_USD: {
    schema: z.coerce.number().positive().optional(),
    about: 'yuan for a dollar, by which the console tells what models cost; without it no cost is told',
  },
  COMPANIES_PER_HOUR: { schema: most.default(60), about: 'companies that one person may found within an hour' },
  COMPANIES_PER_DAY: { schema: most.default(150), about: 'and within a day' },
  UPLOADS_PER_DAY_MB: {
    schema: most.default(2048),
    about: 'megabytes of files that one person may store within a day',
  },
  COMPANY_STORAGE_MB: { schema: most.default(20_480), about: 'megabytes of files that one company may keep' },
  AI_CALLS_PER_HOUR: {
    schema: most.default(400),
    about: 'questions to a model on behalf of one person within an hour',
  },
  AI_CALLS_PER_DAY: { schema: most.default(1500), about: 'and within a day' },
  NEWCOMERS_AI_CALLS_PER_DAY: {
    schema: most.default(20_000),
    about: 'questions to a model by all accounts together that are younger than a week; one network gets a quarter',
  },
  NEWCOMERS_UPLOADS_PER_DAY_MB: {
    schema: most.default(20_480),
    about: 'megabytes of files that these accounts may store within a day, shared in the same way',
  },
  REGISTRATION_OPEN: { schema: flag.default(true), about: '0 closes registration to people without an account' },
} as const

type Read = { [Name in keyof typeof settingsTable]: z.output<(typeof settingsTable)[Name]['schema']> }
type Secret = 'TOKEN_SECRET' | 'AI_KEY_SECRET'
export type Settings = Omit<Read, Secret> & Record<Secret, string>

/** An address for mails. Never taken from a request, whose sender could name a host of their own. */
export const publicAddress = ({ PUBLIC_URL, PORT }: Settings, path: string): string =>
  new URL(path, PUBLIC_URL ?? `http://localhost:${PORT}`).href

/** The service's own origin as clients reach it. Only for answers to the request itself may its address fill in. */
export const apiOrigin = ({ API_URL, PUBLIC_URL }: Settings, requested: string): string =>
  new URL(API_URL ?? PUBLIC_URL ?? requested).origin

/** Every origin under which people have the product open. */
export const clientOrigins = ({ PUBLIC_URL, CLIENT_ORIGINS }: Settings, own: string): Set<string> =>
  new Set([own, ...(PUBLIC_URL ? [new URL(PUBLIC_URL).origin] : []), ...CLIENT_ORIGINS])

export function readSettings(environment: Record<string, string | undefined>): Settings {
  const read: Record<string, unknown> = {}
  const wrong: string[] = []
  for (const [name, { schema, about }] of Object.entries(settingsTable)) {
    const result = schema.safeParse(environment[name] || undefined)
    if (result.success) read[name] = result.data
    else wrong.push(`${name} (${about}) has a value that can't be used`)
  }
  if (wrong.length > 0) throw new Error(wrong.join('\n'))
  const settings = read as Read
  const dataDir = resolve(settings.DATA_DIR)
  return {
    ...settings,
    DATA_DIR: dataDir,
    TOKEN_SECRET: settings.TOKEN_SECRET ?? keptSecret(dataDir, 'token-secret'),
    AI_KEY_SECRET: settings.AI_KEY_SECRET ?? keptSecret(dataDir, 'ai-key-secret'),
  }
}

/** Of several processes that start together, all take the secret of the first. */
function keptSecret(dataDir: string, name: string): string {
  const path = join(dataDir, name)
  if (!existsSync(path)) {
    mkdirSync(dataDir, { recursive: true })
    const draft = `${path}-${process.pid}`
    writeFileSync(draft, randomBytes(32).toString('base64url'), { mode: 0o600, flush: true })
    try {
      linkSync(draft, path)
    } catch (error) {
      if (!existsSync(path)) throw error
    } finally {
      rmSync(draft)
    }
  }
  return readFileSync(path, 'utf8')
}
