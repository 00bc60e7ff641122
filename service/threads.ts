import { parentPort } from 'node:worker_threads'
import { answerAsked } from './core/own-thread.ts'
// What is done in threads of their own, each where it belongs.
import './banking/lines/read-sheets.ts'
import './banking/settlement/settled.ts'
import './legal/intake/read-terms.ts'
import './legal/intake/stated-terms.ts'
import './legal/review/compare.ts'
import './legal/review/judging/read-by-rules.ts'

if (parentPort) answerAsked(parentPort)
