import type { IncomingMessage, Server } from 'node:http'
import { LARGEST_FILE, storageApi } from '#domain/files.ts'
import { arrivalTime } from './receive-form.ts'

const mayBeLarge = ({ url = '' }: IncomingMessage): boolean => url.split('?')[0] === storageApi.upload.path

/** The server waits for any request as long as for the largest file; what can't be one has to arrive sooner. */
export function endSlowRequests(server: Server, longest = arrivalTime(LARGEST_FILE)): void {
  server.prependListener('request', (request: IncomingMessage) => {
    if (mayBeLarge(request)) return
    const late = setTimeout(() => request.complete || request.destroy(), longest)
    request.once('close', () => clearTimeout(late))
  })
}
