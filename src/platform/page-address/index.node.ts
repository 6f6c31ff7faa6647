import type { AddressQuery } from './contract'

let query = ''

export const addressQuery: AddressQuery = (name) => new URLSearchParams(query).get(name)

export function simulateAddressQuery(next: string): void {
  query = next
}
