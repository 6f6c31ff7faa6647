/** A value from the address under which the application was opened; phones have no such address. */
export type AddressQuery = (name: string) => string | null
