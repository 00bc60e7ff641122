import { readStored, StorageKeys, writeStored } from '#client/core/storage.ts'
import { fetchLiveBuild } from '#client/shell/recovery/live-build.ts'
import {
  addressWith,
  deleteResponseCaches,
  guardedReload,
  stripFromAddress,
} from '#client/shell/recovery/reload-guard.ts'
import { isWorkUnsavedAnywhere } from '#client/shell/unsaved-work.ts'

declare const __BUILD_ID__: string

export const compiledBuildId = __BUILD_ID__

const marker = '_zelm_build'
export const stripBuildMarker = () => stripFromAddress(marker)

export async function clearServiceWorkersAndCaches(): Promise<void> {
  const workers = (await navigator.serviceWorker?.getRegistrations()) ?? []
  await Promise.all(workers.map((worker) => worker.unregister()))
  await deleteResponseCaches()
}

/** A page with unsaved work still needs the files of its own build. The change then waits for the next start. */
async function applyBuildChange(build: string): Promise<void> {
  if (await isWorkUnsavedAnywhere()) return
  writeStored(StorageKeys.BUILD_VERSION, build)
  await clearServiceWorkersAndCaches().catch(() => undefined)
  guardedReload('build-version-mismatch', addressWith(marker, build))
}

/**
 * Finds out whether another deployment has taken this one's place, here or in what the browser keeps. Nothing is
 * thrown away before the site has answered: out of reach, the kept copy is all there is.
 */
export async function checkBuildVersion(): Promise<void> {
  const remembered = readStored(StorageKeys.BUILD_VERSION)
  try {
    const live = await fetchLiveBuild()
    if (live && live !== compiledBuildId) return await applyBuildChange(live)
    if (remembered && remembered !== compiledBuildId) return await applyBuildChange(compiledBuildId)
    writeStored(StorageKeys.BUILD_VERSION, compiledBuildId)
  } catch (error) {
    console.warn('[Zelmora] Build version check unavailable:', error)
    writeStored(StorageKeys.BUILD_VERSION, compiledBuildId)
  }
}
