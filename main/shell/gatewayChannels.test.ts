import { beforeEach, expect, test } from 'vitest'
import { openrouterRequests } from '../../shared/openrouter'
import { openTestGateway } from '../../test/gateway/openTestGateway'
import { openTestStore } from '../store/testing/openTestStore'
import { ask } from './testing'

const { openrouterConnect, openrouterDisconnect, openrouterListModels } = openrouterRequests

beforeEach(() => void openTestStore())

test('the gateway is there from its connection to its end', async () => {
  const { apiKey } = await openTestGateway()
  await expect(ask(openrouterConnect, { apiKey: 'sk-or-wrong' })).rejects.toThrow('rejected the API key')
  await expect(ask(openrouterListModels)).rejects.toThrow('Connect OpenRouter before listing models.')
  const connection = await ask(openrouterConnect, { apiKey })
  expect(connection).toMatchObject({
    providerId: 'openrouter',
    displayName: 'OpenRouter',
    status: 'connected',
  })
  expect(JSON.stringify(connection)).not.toContain(apiKey)
  expect((await ask(openrouterListModels)).map(({ displayName }) => displayName)).toContain(
    'Demo: All-rounder',
  )
  await ask(openrouterDisconnect)
  await expect(ask(openrouterListModels)).rejects.toThrow('Connect OpenRouter before listing models.')
})
