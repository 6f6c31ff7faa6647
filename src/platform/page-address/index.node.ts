import type { AddressQuery } from './contract'

export const addressQuery: AddressQuery = () => null
