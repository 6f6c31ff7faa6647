export const zhHant: Readonly<Record<string, string>> = {}
