// Sets up and runs the whole product: `npm start`. Nothing but Node needs to be there.
import { cpus } from 'node:os'
import { installPackages, root, run } from './setup.mjs'

installPackages()
run('npx', ['vite', 'build', '--logLevel', 'warn'])
// Password hashing uses Node's thread pool, whose size is read once, before the process does anything.
process.env.UV_THREADPOOL_SIZE ??= String(Math.max(4, cpus().length))
process.env.NODE_ENV ??= 'production'
process.chdir(root)
const { register } = await import('tsx/esm/api')
register()
await import('../service/main.ts')
