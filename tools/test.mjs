// Sets up and passes all checks: `npm test`. Nothing but Node (and apt, for a browser) needs to be there.
import { installBrowser, installPackages, run, runBeside } from './setup.mjs'

// See `patience.ts`.
process.env.WHOLE_RUN = '1'

installPackages()
installBrowser()

await Promise.all([
  runBeside('npx', ['tsc', '-b']),
  runBeside('npx', ['biome', 'ci', '--reporter=summary', '.']),
  runBeside('npx', ['tsx', 'e2e/build.ts']),
])

// One after the other: side by side both take longer, and tests run out of time.
run('npx', ['vitest', 'run'])
run('npx', ['playwright', 'test'])
