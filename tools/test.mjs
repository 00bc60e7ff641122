// Sets up and passes all checks: `npm test`. Nothing but Node (and apt, for a browser) needs to be there.
import { spawn } from 'node:child_process'
import { PassThrough } from 'node:stream'
import { buildProduct } from './build.mjs'
import { installBrowser, installPackages, root } from './setup.mjs'

// See `patience.ts`.
process.env.WHOLE_RUN = '1'

installPackages()
installBrowser()

const begin = (command, stdout = 'inherit') =>
  spawn('npx', command, { cwd: root, stdio: ['ignore', stdout, 'inherit'] })
const endOf = (started) => new Promise((done) => started.on('close', done))
const isWell = (codes) => codes.every((code) => code === 0)

const checks = Promise.all(
  [
    ['tsc', '-b'],
    ['biome', 'ci', '--reporter=summary', '.'],
  ].map((command) => endOf(begin(command))),
)
buildProduct()
if (!isWell(await checks)) process.exit(1)

// Side by side, since tests in a browser mostly wait. What they print stands behind the others' output.
const inBrowser = begin(['playwright', 'test'], 'pipe')
const browserText = inBrowser.stdout.pipe(new PassThrough({ highWaterMark: 2 ** 30 }))
const browserEnd = endOf(inBrowser)
const unitsEnd = await endOf(begin(['vitest', 'run']))
browserText.pipe(process.stdout)
process.exitCode = isWell([unitsEnd, await browserEnd]) ? 0 : 1
