import { useEffect, useState, useSyncExternalStore } from 'react'
import { createActions } from './actions'
import { readRailCollapsed } from './actions/layout'
import { connectPage } from './connectPage'
import { Shell } from './layout/Shell'
import { ErrorScreen, LoadingScreen } from './layout/StartScreens'
import { createAppStore } from './state/appStore'

function openPage() {
  const store = createAppStore(window.quartzMill, { railCollapsed: readRailCollapsed() })
  return { store, actions: createActions(store) }
}

/** Owns the shared state of the page. The rules are the store's, the screens are the shell's. */
export function App() {
  const [{ store, actions }] = useState(openPage)
  const state = useSyncExternalStore(store.subscribe, store.get)
  useEffect(() => connectPage(store, actions), [store, actions])

  if (state.root.status === 'loading') return <LoadingScreen />
  if (state.root.status === 'error') return <ErrorScreen message={state.root.message} />
  return <Shell state={state} actions={actions} />
}
