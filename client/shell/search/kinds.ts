/*
 * Holds the one list of search kinds with their labels and icons, which the dialog and the phone
 * overlay both filter or sort for their own order. A hit is matched to its kind by the type
 * string, so a type that isn't listed here is drawn in neither.
 */
import type { Icon } from '@phosphor-icons/react'
import { BankIcon } from '@phosphor-icons/react/Bank'
import { BookOpenTextIcon } from '@phosphor-icons/react/BookOpenText'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { InvoiceIcon } from '@phosphor-icons/react/Invoice'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { TreeViewIcon } from '@phosphor-icons/react/TreeView'
import { WalletIcon } from '@phosphor-icons/react/Wallet'

/** What a search finds, and how its finds are named and drawn wherever they are listed. */
export const searchKinds = [
  { type: 'page', label: '功能', icon: FileTextIcon },
  { type: 'account', label: '科目', icon: TreeViewIcon },
  { type: 'journal_entry', label: '凭证', icon: ReceiptIcon },
  { type: 'invoice', label: '发票', icon: InvoiceIcon },
  { type: 'expense_claim', label: '报销', icon: WalletIcon },
  { type: 'contract', label: '合同', icon: ScalesIcon },
  { type: 'bank_transaction', label: '银行流水', icon: BankIcon },
  { type: 'help', label: '帮助内容', icon: BookOpenTextIcon },
] as const satisfies { type: string; label: string; icon: Icon }[]

/**
 * Taken from the list itself, so a new entry there widens this union without a second edit.
 */
export type SearchKind = (typeof searchKinds)[number]['type']
