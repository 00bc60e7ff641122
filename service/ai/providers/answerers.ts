import { asc, eq, inArray } from 'drizzle-orm'
import { type AITaskType, AITaskTypes } from '#domain/ai/api.ts'
import { AITaskDefaults } from '#domain/ai/tasks.ts'
import type { Db } from '../../core/database/database.ts'
import type { Settings } from '../../core/settings.ts'
import { allowedModels, isAllowed } from '../allowed-models.ts'
import { aiKeys, aiModelChoices, aiProviders } from '../tables.ts'
import type { Account } from './ask-provider.ts'
import { keyFor, sameOrigin } from './keys.ts'

/** Somebody who can do a task. */
export interface Answerer {
  /** The id of its entry in the console, for the log. */
  id?: string
  /** As figures and reviews name it. */
  provider: string
  model: string
  account: Account
  temperature: number
  maxTokens?: number
  /** The length of its vectors. */
  dimensions?: number
  isStandby: boolean
  /** The company has chosen the model in place of the platform's. */
  isOwn?: true
}

export interface Line {
  /** First to last. */
  answerers: Answerer[]
  /** What operators tell whoever does the task. */
  systemPrompt: string | null
}

const hostOf = (address: string): string => new URL(address).hostname

/** The account that the server's own settings name. */
const accountOfServer = ({ AI_URL, AI_KEY }: Settings): Account | undefined =>
  AI_URL ? { address: AI_URL, key: AI_KEY } : undefined

function lineOfServer(settings: Settings, task: AITaskType): Line {
  const account = accountOfServer(settings)
  const model = task === 'embedding' ? settings.AI_EMBEDDING_MODEL : settings.AI_MODELS[0]
  if (!account || !model) return { answerers: [], systemPrompt: null }
  const provider = hostOf(account.address)
  return { answerers: [{ provider, model, account, temperature: 0, isStandby: false }], systemPrompt: null }
}

const providersOf = (db: Db, tasks: AITaskType[]) =>
  db
    .select({ row: aiProviders, key: aiKeys })
    .from(aiProviders)
    .leftJoin(aiKeys, eq(aiKeys.id, aiProviders.keyId))
    .where(inArray(aiProviders.taskType, tasks))
    .orderBy(asc(aiProviders.place))
type Provider = Awaited<ReturnType<typeof providersOf>>[number]

/** Vectors may come from an address of their own. */
const forVectors = ({ row, key }: Provider): Provider => ({
  row: { ...row, model: row.embeddingModel ?? row.model, baseUrl: row.embeddingBaseUrl || row.baseUrl },
  key,
})

function toAnswerer(settings: Settings, { row, key }: Provider, place: number): Answerer {
  const { temperature, max_tokens: maxTokens } = AITaskDefaults[row.taskType]
  return {
    id: row.id,
    provider: row.provider === 'custom' ? hostOf(row.baseUrl) : row.provider,
    model: row.model,
    account: { address: row.baseUrl, key: keyFor(settings, row.baseUrl, key) },
    temperature: row.temperature ?? temperature,
    maxTokens: row.maxTokens ?? maxTokens,
    ...(row.embeddingDimensions && { dimensions: row.embeddingDimensions }),
    isStandby: place > 0,
  }
}

/** Those of the console: the task's chain, else its configuration, else the same for all tasks. */
async function lineOfConsole(db: Db, settings: Settings, task: AITaskType): Promise<Line | undefined> {
  const isForVectors = task === 'embedding'
  const found = (await providersOf(db, [task, 'all'])).filter(({ row }) => row.isActive)
  const able = isForVectors
    ? found.filter(({ row }) => row.taskType === task || row.embeddingModel).map(forVectors)
    : found
  for (const group of [task, 'all']) {
    const ofGroup = able.filter(({ row }) => row.taskType === group)
    const chain = ofGroup.filter(({ row }) => row.place !== null)
    const configurations = ofGroup.filter(({ row }) => row.place === null)
    const line = chain.length > 0 ? chain : configurations
    if (line.length === 0) continue
    const answerers = line.map((one, place) => toAnswerer(settings, one, place))
    return { answerers, systemPrompt: configurations[0]?.row.systemPrompt ?? null }
  }
  return undefined
}

/** The model that the company of the transaction has chosen, while the platform still allows it. */
async function ownModel(db: Db, settings: Settings, task: AITaskType): Promise<string | undefined> {
  const choices = await db
    .select()
    .from(aiModelChoices)
    .where(inArray(aiModelChoices.taskType, [task, 'all']))
  const chosen = (choices.find(({ taskType }) => taskType === task) ?? choices[0])?.model
  return chosen && isAllowed(await allowedModels(db, settings), chosen) ? chosen : undefined
}

/**
 * Who does a task for the company of the transaction. Its own model replaces that of the first; vectors always come
 * from the platform's, since those of different models can't be compared.
 */
export async function lineFor(db: Db, settings: Settings, task: AITaskType): Promise<Line> {
  const line = (await lineOfConsole(db, settings, task)) ?? lineOfServer(settings, task)
  const [first, ...others] = line.answerers
  const model = first && task !== 'embedding' && (await ownModel(db, settings, task))
  return model ? { ...line, answerers: [{ ...first, model, isOwn: true }, ...others] } : line
}

/** Whose balance and models the console shows as the platform's own. */
export async function platformAccount(db: Db, settings: Settings): Promise<Account | undefined> {
  const found = await providersOf(db, ['all'])
  const main = found.find(({ row }) => row.place === null)
  if (!main) return accountOfServer(settings)
  const address = main.row.baseUrl
  return { address, key: keyFor(settings, address, main.key) }
}

/** What is known to open an address that operators or the server have named before. */
export async function accountAt(db: Db, settings: Settings, address: string): Promise<Account | undefined> {
  const server = accountOfServer(settings)
  const there = (await providersOf(db, [...AITaskTypes])).filter(({ row }) => sameOrigin(row.baseUrl, address))
  const known = there.find(({ row }) => row.place === null) ?? there[0]
  if (known) return { address, key: keyFor(settings, address, known.key) }
  return server && sameOrigin(server.address, address) ? { ...server, address } : undefined
}
