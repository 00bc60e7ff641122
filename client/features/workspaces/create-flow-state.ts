import { create } from 'zustand'

interface CreateFlowState {
  isOpen: boolean
  /** Where to go when the new company has been set up; without it the user stays. */
  landing: string | null
}

export const useCreateFlowState = create<CreateFlowState>(() => ({ isOpen: false, landing: null }))
