import { useEffect, useState, useSyncExternalStore } from 'react'
import { Button } from '../foundation/components/Button'
import { createActions } from './actions'
import { readRailCollapsed } from './actions/layout'
import { connectPage } from './connectPage'
import { Shell } from './layout/Shell'
import { ErrorScreen, LoadingScreen } from './layout/StartScreens'
import { ViewBoundary } from './layout/ViewBoundary'
import { createAppStore } from './state/appStore'

function openPage() {
  const store = createAppStore(window.quartzMill, { railCollapsed: readRailCollapsed() })
  return { store, actions: createActions(store) }
}

/** A fault that no view has kept to itself ends here, and not in an empty window. */
export function App() {
  return (
    <ViewBoundary
      renderFailure={failure => (
        <ErrorScreen
          message={`QuartzMill can't go on: ${failure}`}
          action={<Button onClick={() => location.reload()}>Load again</Button>}
        />
      )}
    >
      <Page />
    </ViewBoundary>
  )
}

/** Owns the shared state of the page. The rules are the store's, the screens are the shell's. */
function Page() {
  const [{ store, actions }] = useState(openPage)
  const state = useSyncExternalStore(store.subscribe, store.get)
  useEffect(() => connectPage(store, actions), [store, actions])

  if (state.root.status === 'loading') return <LoadingScreen />
  if (state.root.status === 'error') return <ErrorScreen message={state.root.message} />
  return <Shell state={state} actions={actions} />
}
