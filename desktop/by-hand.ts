import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, join, parse } from 'node:path'
import type { BrowserContext, Download, Page } from 'playwright-core'

function ownFolder(): string {
  const { stdout } = spawnSync('xdg-user-dir', ['DOWNLOAD'], { encoding: 'utf8' })
  const told = stdout?.trim()
  return told && told !== homedir() ? told : join(homedir(), 'Downloads')
}

/**
 * A driven browser answers the questions of its pages by itself, and throws away what it has downloaded when it ends. Here
 * a person sits before it: the questions wait for them, and files go where they look for them.
 */
export function openToPerson(context: BrowserContext, folder = ownFolder()): void {
  const keep = async (download: Download) => {
    mkdirSync(folder, { recursive: true })
    await download.saveAs(freePath(folder, basename(download.suggestedFilename())))
  }
  const listen = (page: Page) =>
    page.on('download', (download) =>
      keep(download).catch((error: unknown) => console.error('a download was not kept:', error)),
    )
  context.on('dialog', () => undefined)
  for (const page of context.pages()) listen(page)
  context.on('page', listen)
}

function freePath(folder: string, file: string): string {
  const { name, ext } = parse(file)
  let path = join(folder, file)
  for (let number = 1; existsSync(path); number += 1) path = join(folder, `${name} (${number})${ext}`)
  return path
}
