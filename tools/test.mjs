// Sets up and passes all checks: `npm test`. Nothing but Node (and apt, for a browser) needs to be there.
import { spawn } from 'node:child_process'
import { buildProduct } from './build.mjs'
import { installBrowser, installPackages, root, run } from './setup.mjs'

// See `patience.ts`.
process.env.WHOLE_RUN = '1'

installPackages()
installBrowser()

const check = (...command) =>
  new Promise((done) => spawn('npx', command, { cwd: root, stdio: 'inherit' }).on('close', done))
const checks = [check('tsc', '-b'), check('biome', 'ci', '--reporter=summary', '.')]
buildProduct()
for (const code of await Promise.all(checks)) if (code !== 0) process.exit(1)

// One after the other: side by side both take longer, and tests run out of time.
run('npx', ['vitest', 'run'])
run('npx', ['playwright', 'test'])
