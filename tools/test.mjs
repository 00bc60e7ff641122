// Sets up and passes all checks: `npm test`. Nothing but Node (and apt, for a browser) needs to be there.
import { installBrowser, installPackages, run } from './setup.mjs'

installPackages()
installBrowser()
run('npx', ['tsc', '-b'])
run('npx', ['biome', 'ci', '--reporter=summary', '.'])
run('npx', ['vitest', 'run'])
run('npx', ['playwright', 'test'])
