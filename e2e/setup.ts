/*
 * Builds everything, then serves the gallery and hands on what ends it.
 */
import { buildAll } from './first-start.ts'
import { serveGallery } from './gallery.ts'

export default async function setUp(): Promise<() => Promise<void>> {
  await buildAll()
  return serveGallery()
}
