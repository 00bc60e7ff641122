import { parseToolEnvelope } from '#domain/agent/envelope.ts'
import type { OpenCodeStatus } from '#domain/agent/local/desktop.ts'
import { BuiltInRules } from '#domain/ai/labels.ts'
import type { LocalAgent, Turn } from './agent.ts'
import { linesWith, namesIn } from './file-tools.ts'
import { filesWithin, readTextWithin } from './folders.ts'

/** Begins each of its answers, so that nobody takes it for a model. */
const introduction = '（本机未安装 OpenCode，以下由内置规则助手回答。）\n\n'

const status = (phase: string): OpenCodeStatus => ({
  phase,
  port: null,
  pid: phase === 'ready' ? process.pid : null,
  restartCount: 0,
})

/**
 * Reads the granted folder and understands the commonest requests by rules, where no OpenCode is installed.
 * `readPortal` answers what the steps in the tax portal ask, in the strict form that they read.
 */
export function standInAgent(readPortal?: (question: string) => Promise<string>): LocalAgent {
  let phase = 'stopped'
  return {
    status: () => status(phase),
    start: async () => {
      phase = 'ready'
    },
    stop: async () => {
      phase = 'stopped'
    },
    answer: async (turn) => {
      const { module, question, localSessionId } = turn.request
      const isAboutPortal = readPortal && module === 'tax-correction-visual'
      const text = isAboutPortal ? await readPortal(question) : introduction + (await answerTo(turn))
      return { intent: BuiltInRules, text, nativeSessionId: localSessionId }
    },
    permissions: async () => [],
    decide: async () => {
      throw new Error('该请求已经结束')
    },
    version: () => undefined,
  }
}

async function answerTo(turn: Turn): Promise<string> {
  const { request, grant } = turn
  const mayRead = grant.capabilities.includes('read')
  return (mayRead && (await inTheFolder(request.question.normalize('NFKC'), grant.root))) || inTheBooks(turn)
}

/** Nothing where the question isn't about files. */
async function inTheFolder(question: string, directory: string): Promise<string | undefined> {
  const wanted = /(?:搜索|查找|搜一下|找一下)\s*["“'「]?([^"”'」\s，。？?]+)/.exec(question)?.[1]
  const files = await filesWithin(directory)
  const named = files.find((path) => question.includes(path)) ?? files.find((path) => question.includes(nameOf(path)))
  if (named) return excerpt(named, await readTextWithin(directory, named))
  if (/\.(txt|md|csv|json|xml|log)\b|(^|\s)[~.]*\/\S/i.test(question)) {
    return '已授权的目录里没有这个文件。'
  }
  if (wanted) return listed(await linesWith(wanted, directory), `没有文件包含“${wanted}”。`)
  if (/文件|目录|文件夹/.test(question)) return listed(await namesIn(directory, '.'), '这个目录是空的。')
  return undefined
}

const nameOf = (path: string): string => path.split('/').at(-1) ?? path

const listed = (lines: readonly string[], otherwise: string): string =>
  lines.map((line) => `- ${line}`).join('\n') || otherwise

const longestExcerpt = 3000
const excerpt = (path: string, text: string): string =>
  `${path}：\n\n${text.slice(0, longestExcerpt)}${text.length > longestExcerpt ? '\n\n……（其余部分已省略）' : ''}`

/** The rules of the service, with its tools: what is not in the folder may be in the books. */
async function inTheBooks({ request, messages, tools, use, signal }: Turn): Promise<string> {
  const [{ standIn }, { toolbox }] = await Promise.all([
    import('#service/agent/stand-in/stand-in.ts'),
    import('#service/routes.ts'),
  ])
  const asked = [...messages, { role: 'user' as const, content: request.question }]
  let text = ''
  for await (const piece of standIn(toolbox)({ messages: asked, tools: [...tools], signal })) {
    if ('text' in piece) text += piece.text
    if ('call' in piece) {
      const result = await use(piece.call.name, JSON.parse(piece.call.arguments))
      text = result.text ?? parseToolEnvelope(JSON.stringify(result)).content
    }
  }
  return text.replace(/^（.*?）\s*/, '')
}
