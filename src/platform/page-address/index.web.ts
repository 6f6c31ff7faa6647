import type { AddressQuery } from './contract'

export const addressQuery: AddressQuery = (name) =>
  new URLSearchParams(window.location.search).get(name)
