import { useEffect, useState } from 'react'
import { type Model, promptModelId, suggestModel } from '../../../shared/assistant/openrouter'
import { failureText } from '../../foundation/failureText'

interface ModelList {
  models: readonly Model[]
  loading: boolean
  /** Why the list couldn't be loaded. */
  message?: string
}

const NONE: ModelList = { models: [], loading: false }

export type Models = ReturnType<typeof useModels>

/** The models that the connected gateway offers, and the one that is asked: the chosen one, else a suggested one. */
export function useModels(openRouterConnected: boolean, chosenModelId?: string) {
  const [list, setList] = useState<ModelList>({ models: [], loading: openRouterConnected })
  const [attempt, setAttempt] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt reads the list anew
  useEffect(() => {
    if (!openRouterConnected) return setList(NONE)
    let current = true
    const show = (next: ModelList) => {
      if (current) setList(next)
    }
    show({ models: [], loading: true })
    window.quartzMill.listOpenRouterModels().then(
      models => show({ models, loading: false }),
      error => show({ ...NONE, message: failureText(error, 'Unable to load models.') }),
    )
    return () => {
      current = false
    }
  }, [openRouterConnected, attempt])

  return {
    ...list,
    modelId: chosenModelId === undefined ? suggestModel(list.models)?.id : promptModelId(chosenModelId),
    retry() {
      setList({ models: [], loading: true })
      setAttempt(attempt + 1)
    },
  }
}
