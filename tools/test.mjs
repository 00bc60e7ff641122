// Sets up and passes all checks: `npm test`. Nothing but Node (and apt, for a browser) needs to be there.
import { spawn } from 'node:child_process'
import { PassThrough } from 'node:stream'
import { buildProduct } from './build.mjs'
import { installBrowser, installPackages, root, run } from './setup.mjs'

// See `patience.ts`.
process.env.WHOLE_RUN = '1'

installPackages()
installBrowser()
run('npx', ['tsc', '-b'])
run('npx', ['biome', 'ci', '--reporter=summary', '.'])
buildProduct()

const begin = (command, stdout) => spawn('npx', command, { cwd: root, stdio: ['ignore', stdout, 'inherit'] })
const endOf = (started) => new Promise((done) => started.on('close', done))

// Side by side, since tests in a browser mostly wait. What they print stands behind the others' output.
const inBrowser = begin(['playwright', 'test'], 'pipe')
const browserText = inBrowser.stdout.pipe(new PassThrough({ highWaterMark: 2 ** 30 }))
const browserEnd = endOf(inBrowser)
const codes = [await endOf(begin(['vitest', 'run'], 'inherit'))]
browserText.pipe(process.stdout)
codes.push(await browserEnd)
process.exitCode = codes.every((code) => code === 0) ? 0 : 1
