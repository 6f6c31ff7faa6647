// Made by scripts/make-content.ts.
export const packagedKana: Readonly<Record<string, { asset: number | string; digest: string }>> = {}
