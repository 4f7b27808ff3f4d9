import bookings from './bookings.txt?raw'
import quay from './quay.txt?raw'
import { readWork } from './readWork'
import shop from './shop.txt?raw'
import tide from './tide.txt?raw'

/** The repositories of the made-up company, each with whoever looks after its dependencies. */
export const repositories = [
  { id: 301, path: 'kestrel/passage/shop', name: 'Shop', keeper: 'priya', work: readWork(shop) },
  { id: 302, path: 'kestrel/passage/bookings', name: 'Bookings', keeper: 'joris', work: readWork(bookings) },
  { id: 303, path: 'kestrel/quay/app', name: 'Quay app', keeper: 'kenji', work: readWork(quay) },
  { id: 304, path: 'kestrel/tide', name: 'Tide', keeper: 'samuel', work: readWork(tide) },
]
