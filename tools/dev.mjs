// For developers: the client with hot reloading, the service restarted on every change.
import { spawn } from 'node:child_process'
import { installPackages, root } from './setup.mjs'

installPackages()
const port = process.env.PORT ?? '8787'
/** The service's own process starts those that answer, whose sources it doesn't load itself. */
const sources = ['--include', 'service/**/*', '--include', 'domain/**/*', '--exclude', '**/*.test.ts']
const start = (args, env) => spawn('npx', args, { cwd: root, stdio: 'inherit', env: { ...process.env, ...env } })
const children = [
  start(['tsx', 'watch', '--clear-screen=false', ...sources, 'service/main.ts'], { PROCESSES: '1', PORT: port }),
  start(['vite'], { SERVICE_URL: `http://127.0.0.1:${port}` }),
]
const stopAll = () => {
  for (const child of children) child.kill()
}
for (const child of children) child.on('exit', stopAll)
