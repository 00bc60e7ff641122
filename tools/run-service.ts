import { spawn, spawnSync } from 'node:child_process'
import { builtService } from './build.mjs'
import { root } from './setup.mjs'

export interface RunningService {
  url: string
  /** The process that watches over the others. */
  pid: number
  /** The processes that answer at this moment. */
  processes: () => number[]
  stop: () => Promise<void>
}

/** Runs the built service until it is stopped; ready when this returns. One process answers, unless a setting says more. */
export async function runService(settings: Record<string, string>): Promise<RunningService> {
  const child = spawn(process.execPath, [builtService], {
    cwd: root,
    env: { PROCESSES: '1', ...process.env, ...settings },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const ended = new Promise<void>((done) => child.once('exit', () => done()))
  const url = await new Promise<string>((ready, failed) => {
    child.stdout.on('data', (said) => {
      const [address] = /http:\S+/.exec(String(said)) ?? []
      if (address) ready(address)
    })
    child.once('exit', (code) => failed(new Error(`the service ended with ${code}`)))
  })
  const stop = () => {
    child.kill('SIGTERM')
    return ended
  }
  const processes = () => {
    const { stdout } = spawnSync('pgrep', ['-P', `${child.pid}`, '-f', 'worker.js'], { encoding: 'utf8' })
    return stdout.trim().split('\n').filter(Boolean).map(Number)
  }
  return { url, pid: child.pid ?? 0, processes, stop }
}
