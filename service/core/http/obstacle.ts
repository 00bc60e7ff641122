interface SystemError extends Error {
  code?: string
  path?: string
  stderr?: Buffer
}

/** What keeps the service from running, and what to do about it, in a sentence for whoever started it. */
function obstacleOf(error: SystemError, port: string | number = ''): string {
  const said = `${error.code} ${error.message} ${error.stderr ?? ''}`
  if (said.includes('EADDRINUSE'))
    return `Port ${port} is taken: end the program that uses it, or set PORT to another one.`
  if (/ENOSPC|No space left on device/.test(said)) return 'The disk is full: make room, then start again.'
  if (/EROFS|EACCES|EPERM|ENOENT.*mkdir|Read-only file system|Permission denied|Operation not permitted/.test(said)) {
    if (said.includes('listen')) return `This account may not use port ${port}: set PORT to one above 1023.`
    return `${error.path ?? 'The data folder'} can't be written: allow it, or set DATA_DIR to another folder.`
  }
  return error.stderr ? `${error.message}\n${error.stderr}` : error.message
}

export const tellObstacle = (error: unknown, port?: number): void =>
  console.error(`Zelmora can't run. ${obstacleOf(error as Error, port)}`)

/** Ends with an error code, by which whoever watches over the process starts it again. */
export function giveUp(error: unknown): never {
  tellObstacle(error)
  process.exit(1)
}
