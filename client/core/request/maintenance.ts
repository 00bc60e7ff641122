import { createStore } from 'zustand/vanilla'

/** Whether the service is closed to whoever works here, for a while. */
export const maintenanceStore = createStore<{ isOn: boolean }>(() => ({ isOn: false }))

export const setMaintenance = (isOn: boolean): void => {
  if (maintenanceStore.getState().isOn !== isOn) maintenanceStore.setState({ isOn })
}
