import { Readable } from 'node:stream'

/** A file that is written while it is read, so that it never stands in memory, however long it is. */
export const downloadOf = (fileName: string, type: string, pages: AsyncIterable<string | Buffer>): Response =>
  new Response(Readable.toWeb(Readable.from(encoded(pages))) as ReadableStream<Uint8Array>, {
    headers: {
      'content-type': `${type}; charset=utf-8`,
      'content-disposition': `attachment; filename="${fileName}"`,
    },
  })

async function* encoded(pages: AsyncIterable<string | Buffer>): AsyncGenerator<Buffer> {
  for await (const page of pages) yield Buffer.from(page)
}
