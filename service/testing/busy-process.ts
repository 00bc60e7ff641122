import { fairTurns } from '../core/fair-turns.ts'
import { comeToWork } from '../core/processes/at-work.ts'

// Asks for turns of a house, says which it gets, and keeps them.
const inTurn = fairTurns('work', { atOnce: 2, perPerson: 1, perCompany: 2 })
comeToWork(1, () => {})
const say = (word: string) => process.send?.({ word })
for (const userId of ['wang', 'wang', 'li']) {
  void inTurn({ userId }, () => {
    say(userId)
    return new Promise(() => {})
  })
}
setImmediate(say, 'asked')
