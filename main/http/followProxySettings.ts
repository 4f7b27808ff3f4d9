import { EnvHttpProxyAgent, setGlobalDispatcher } from 'undici'
import { logMain, summarizeError } from '../log'

/** Companies may let requests out through a proxy alone. Like git and npm, it is found in the environment. */
export function followProxySettings(env = process.env): void {
  const httpProxy = readAddress(env.http_proxy || env.HTTP_PROXY)
  const httpsProxy = readAddress(env.https_proxy || env.HTTPS_PROXY) ?? httpProxy
  const exceptions = env.no_proxy || env.NO_PROXY
  if (!httpsProxy || exceptions?.trim() === '*') return
  const direct = [exceptions, 'localhost', '127.0.0.1'].filter(Boolean)
  try {
    setGlobalDispatcher(new EnvHttpProxyAgent({ httpProxy, httpsProxy, noProxy: direct.join(',') }))
  } catch (error) {
    logMain('warn', 'requests', "The environment's proxy can't be used", { error: summarizeError(error) })
  }
}

/** The proxy's address with its "http://", which many leave out. */
function readAddress(proxy: string | undefined): string | undefined {
  return proxy && !proxy.includes('://') ? `http://${proxy}` : proxy || undefined
}
