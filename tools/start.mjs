// Sets up and runs the whole product: `npm start`. Nothing but Node needs to be there.
import { spawn } from 'node:child_process'
import { cpus } from 'node:os'
import { buildProduct, builtService } from './build.mjs'
import { installPackages, root } from './setup.mjs'

installPackages()
buildProduct()
const service = spawn(process.execPath, builtService, {
  cwd: root,
  stdio: 'inherit',
  // Passwords are hashed in Node's thread pool, whose size a process can't change once it runs.
  env: { UV_THREADPOOL_SIZE: String(Math.max(4, cpus().length)), NODE_ENV: 'production', ...process.env },
})
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => service.kill(signal))
service.on('exit', (code) => process.exit(code ?? 1))
