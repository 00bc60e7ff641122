// A thread of a service that runs from its sources.
import { register } from 'tsx/esm/api'

register()
await import('./threads.ts')
