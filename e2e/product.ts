import { type ChildProcess, spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'

export interface Product {
  url: string
  stop: () => Promise<void>
  /** Stops the service and starts it again on the same data and address, with these settings changed. */
  restart: (settings?: Record<string, string>) => Promise<void>
  /** The text of the newest mail to this address. */
  mailTo: (address: string) => Promise<string>
}

/** Runs the built product on data and a port of its own. */
export async function startProduct(environment: Record<string, string> = {}): Promise<Product> {
  const data = temporaryFolder('product')
  let running = await launch({ ...environment, DATA_DIR: data.path, PORT: '0' })
  const { url } = running
  const quit = (child: ChildProcess) =>
    new Promise<void>((ended) => {
      if (child.exitCode !== null) return ended()
      child.once('exit', () => ended())
      child.kill('SIGTERM')
    })
  return {
    url,
    stop: async () => {
      await quit(running.child)
      data.remove()
    },
    restart: async (settings) => {
      await quit(running.child)
      running = await launch({ ...environment, ...settings, DATA_DIR: data.path, PORT: new URL(url).port })
    },
    mailTo: async (address) => {
      const mails = (await (await fetch(`${url}/mailbox.json`)).json()) as { to: string; text: string }[]
      const mail = mails.find(({ to }) => to === address)
      if (!mail) throw new Error(`no mail to ${address}`)
      return mail.text
    },
  }
}

async function launch(environment: Record<string, string>): Promise<{ child: ChildProcess; url: string }> {
  const child = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts'], {
    cwd: fileURLToPath(new URL('..', import.meta.url)),
    env: { ...process.env, ...environment },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const url = await new Promise<string>((ready, failed) => {
    child.stdout.on('data', (line) => {
      const [address] = /http:\S+/.exec(String(line)) ?? []
      if (address) ready(address)
    })
    child.once('exit', (code) => failed(new Error(`the service ended with ${code}`)))
  })
  return { child, url }
}
