/*
 * Puts a path behind the cloud's base address, adding no slash between them.
 */
import { CLOUD_ADDRESS } from '../../../shared/cloud/cloudAddress'
import { serviceAddress } from '../../http/serviceAddress'

export function quartzMillCloudUrl(path = ''): string {
  return serviceAddress('QUARTZMILL_CLOUD_URL', CLOUD_ADDRESS) + path
}
