import { useEffect, useState } from 'react'
import type { Model } from '../../../shared/assistant/openrouter'
import { failureText } from '../../foundation/failureText'

interface Models {
  models: readonly Model[]
  loading: boolean
  message?: string
}

const NONE: Models = { models: [], loading: false }

/** What the connected gateway offers. */
export function useModels(openRouterConnected: boolean): Models {
  const [models, setModels] = useState<Models>({ models: [], loading: openRouterConnected })
  useEffect(() => {
    if (!openRouterConnected) return setModels(NONE)
    let current = true
    const show = (next: Models) => {
      if (current) setModels(next)
    }
    show({ models: [], loading: true })
    window.quartzMill.listOpenRouterModels().then(
      found => show({ models: found, loading: false }),
      error => show({ ...NONE, message: failureText(error, 'Unable to load models.') }),
    )
    return () => {
      current = false
    }
  }, [openRouterConnected])
  return models
}
