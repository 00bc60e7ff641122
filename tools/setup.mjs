import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** Ends with the command when it fails; what went wrong is on the screen already. */
export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options })
  if (error) throw error
  if (status !== 0) process.exit(status ?? 1)
}

const beside = new Set()

/** The same beside other work, which is finished before a failure ends all. */
export async function runBeside(command, args) {
  const child = spawn(command, args, { cwd: root, stdio: 'inherit' })
  const ended = new Promise((done, failed) => child.on('close', done).on('error', failed))
  beside.add(ended)
  const status = await ended
  if (status === 0) return
  await Promise.allSettled(beside)
  process.exit(status ?? 1)
}

/** Installs the packages when they are missing or the lock file has changed since. */
export function installPackages() {
  const lock = readFileSync(`${root}package-lock.json`, 'utf8')
  const mark = `${root}node_modules/.installed-lock`
  if (existsSync(mark) && readFileSync(mark, 'utf8') === lock) return
  console.log('Installing packages; this takes a minute or two …')
  run('npm', ['ci', '--no-audit', '--no-fund'])
  writeFileSync(mark, lock)
}

const browsers = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
/** Chromium without windows, which has half the work with pages on which something moves. */
const windowless = 'chromium-headless-shell'

export function findBrowser({ isHeadless = true } = {}) {
  if (process.env.BROWSER_PATH) return process.env.BROWSER_PATH
  const browserNames = isHeadless ? [windowless, ...browsers] : browsers
  const folders = (process.env.PATH ?? '').split(':')
  return browserNames.flatMap((name) => folders.map((folder) => `${folder}/${name}`)).find((path) => existsSync(path))
}

/** Sees to it that there is a browser for the tests to drive, if need be Debian's. */
export function installBrowser() {
  if (findBrowser()) return
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    throw new Error('The browser tests need Chromium: install it, or name it in BROWSER_PATH.')
  }
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  run('apt-get', ['update', '-qq'], { env })
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', windowless, 'fonts-noto-cjk'], { env })
}
