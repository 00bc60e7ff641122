/*
 * Decides which bank lines are listed and which one is open, from both the address and what the
 * user does. A link sets the filter once for each navigation, and later choices are laid over it
 * in local state. The open line works the other way round: a chosen line goes before the linked
 * one.
 */
import { useState } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'

export interface WantedLines {
  /** Empty for all accounts. */
  accountId: string
  startDate: string
  endDate: string
  status: 'unmatched' | 'ignored' | 'all'
}

/**
 * The state without a link, to which showing all returns; it still means unmatched lines only.
 */
const everything: WantedLines = { accountId: '', startDate: '', endDate: '', status: 'unmatched' }

/**
 * The order matters, since `wantedBy` takes the first three by position.
 */
const parameters = ['account_id', 'start_date', 'end_date', 'status', 'transaction_id']
export const namesLines = (address: URLSearchParams): boolean => parameters.some((name) => address.has(name))

function wantedBy(address: URLSearchParams): WantedLines {
  const [accountId = '', startDate = '', endDate = ''] = parameters.map((name) => address.get(name) ?? '')
  // Any status but "all" counts as unmatched, "ignored" included, which can be chosen by hand but
  // not linked.
  return { accountId, startDate, endDate, status: address.get('status') === 'all' ? 'all' : 'unmatched' }
}

/** Which lines are listed: first those that the link wants to show, then what is chosen by hand. */
export function useWantedLines() {
  const { search, key } = useLocation()
  const [{ wanted, followed }, setState] = useState({ wanted: everything, followed: '' })
  const address = new URLSearchParams(search)
  // Set while rendering, so that React renders again before the old filter is shown; storing the
  // key ends the repetition. A key is new for each navigation, so following the same link twice
  // applies it twice. An address without these parameters keeps the present filter.
  if (key !== followed) setState({ wanted: namesLines(address) ? wantedBy(address) : wanted, followed: key })
  const choose = (changes: Partial<WantedLines>) => setState({ wanted: { ...wanted, ...changes }, followed: key })
  return { wanted, choose, showAll: () => choose(everything) }
}

/** The line whose details are open, which a link may name as well. */
export function useOpenLine() {
  const [address, setAddress] = useSearchParams()
  const [chosen, setChosen] = useState<string | null>(null)
  const linked = address.get('transaction_id')
  const close = () => {
    setChosen(null)
    // Without this the linked id would open the line again at once; replacing keeps the back
    // button from doing so.
    if (linked) setAddress(withParameters({ transaction_id: null }), { replace: true })
  }
  return { lineId: chosen ?? linked, open: setChosen, close }
}
