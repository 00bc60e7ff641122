/*
 * Lets the person choose a file or folder by running a dialog program and reading the path it
 * prints. The programs are tried in order, and the next one has its turn only when the one before
 * could not be started.
 */
import { spawn } from 'node:child_process'
import { text } from 'node:stream/consumers'

export type Pick = (kind: 'file' | 'directory') => Promise<string | null>

const programs = [
  { program: 'zenity', file: ['--file-selection'], directory: ['--file-selection', '--directory'] },
  { program: 'kdialog', file: ['--getopenfilename'], directory: ['--getexistingdirectory'] },
]

/** Opens the system's own window; null when the person closes it. */
export const pickOnScreen: Pick = async (kind) => {
  for (const { program, ...options } of programs) {
    const picked = await run(program, options[kind])
    // An empty answer means that the window was closed, which ends the search too.
    if (picked !== undefined) return picked || null
  }
  throw new Error(
    kind === 'directory' ? '无法打开目录选择窗口，请直接输入目录路径' : '无法打开文件选择窗口，请安装 zenity 后重试',
  )
}

/** Undefined where there is no such program. */
function run(program: string, options: string[]): Promise<string | undefined> {
  const child = spawn(program, options, { stdio: ['ignore', 'pipe', 'ignore'] })
  return new Promise((done, failed) => {
    child.once('error', () => done(undefined))
    child.once('spawn', () => text(child.stdout).then((picked) => done(picked.replace(/\n$/, '')), failed))
  })
}
