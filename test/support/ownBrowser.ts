import { vi } from 'vitest'

// What tests open must not come up in the browser of whoever runs them. The address is asked for all the same.
vi.mock('../../platform/system/openAddress', () => ({
  openAddress: async (address: string) => void (await fetch(address)),
}))
