/*
 * Builds the tools through which an agent reaches the files of one granted folder. Each couples a
 * name and a description with a schema, which both describes the input and checks it when the tool
 * runs. The work itself goes to the functions of `folders.ts`, with the root of the grant, whose
 * capabilities decide which tools exist at all.
 */
import { z } from 'zod'
import type { LocalDirectoryGrant } from '#domain/agent/local/desktop.ts'
import { filesWithin, listWithin, readTextWithin, writeTextWithin } from './folders.ts'
import type { LocalTool } from './tool-socket.ts'

const Path = z.object({ path: z.string().describe('从工作目录起的相对路径') })
/**
 * An empty text is refused, since every line would include it.
 */
const Text = z.object({ text: z.string().min(1) })
const Written = Path.extend({ content: z.string() })

const tool = <T extends z.ZodObject>(
  name: string,
  description: string,
  input: T,
  run: (given: z.output<T>) => Promise<string>,
): LocalTool => ({
  name,
  description,
  parameters: z.toJSONSchema(input),
  run: async (given) => run(input.parse(given)),
})

const mostHits = 50

/** Lines that hold the text, each with its file. */
export async function linesWith(text: string, root: string): Promise<string[]> {
  const hits: string[] = []
  for (const path of await filesWithin(root)) {
    if (hits.length >= mostHits) break
    // One unreadable or binary file doesn't end the search, and its path can still match.
    const content = await readTextWithin(root, path).catch(() => '')
    const line = content.split('\n').find((one) => one.includes(text))
    // At most one hit for a file, its first matching line, so fifty hits mean fifty files. The
    // path counts only when no line matches.
    if (line !== undefined) hits.push(`${path}：${line.trim().slice(0, 200)}`)
    else if (path.includes(text)) hits.push(path)
  }
  return hits
}

export async function namesIn(root: string, path: string): Promise<string[]> {
  const entries = await listWithin(root, path)
  return entries
    .filter(({ name }) => !name.startsWith('.'))
    .map((entry) => entry.name + (entry.isDirectory() ? '/' : ''))
    .sort()
}

/** The only way to the files of a grant. `mayWrite` asks the person each time. */
export function fileTools(
  { root, capabilities }: LocalDirectoryGrant,
  mayWrite: (path: string) => Promise<boolean>,
): LocalTool[] {
  if (!capabilities.includes('read')) return []
  const writing = tool('files_write', '写入一个文本文件（整体替换）。每次都由用户确认。', Written, async (given) => {
    // Asked before the write begins, because opening the file for it already empties what was
    // there.
    if (!(await mayWrite(given.path))) throw new Error('用户拒绝了这次写入')
    await writeTextWithin(root, given.path, given.content)
    return '已写入'
  })
  return [
    tool('files_list', '列出工作目录中一个文件夹的内容。', Path, async ({ path }) =>
      (await namesIn(root, path)).join('\n'),
    ),
    tool('files_read', '读取工作目录中的一个文本文件。', Path, ({ path }) => readTextWithin(root, path)),
    tool('files_search', '在工作目录的文件中查找一段文字。', Text, async ({ text }) =>
      (await linesWith(text, root)).join('\n'),
    ),
    ...(capabilities.includes('write') ? [writing] : []),
  ]
}
