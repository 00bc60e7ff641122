// Sets up and runs the whole product: `npm start`. Nothing but Node needs to be there.
import { buildProduct, builtService } from './build.mjs'
import { installPackages, root } from './setup.mjs'

installPackages()
await buildProduct()
process.chdir(root)
process.env.NODE_ENV ??= 'production'
await import(builtService)
