/**
 * Writes byte counts as text for a locale, in units of 1,024. The exported functions differ in how
 * they choose the unit and the digits, and share `sizeText` for the division.
 */
const UNITS = { KB: 2 ** 10, MB: 2 ** 20, GB: 2 ** 30 }

/** In the largest unit that it fills. */
export function storageSize(bytes: number, locale: string, maximumFractionDigits = 1): string {
  const unit = bytes >= UNITS.GB ? 'GB' : bytes >= UNITS.MB ? 'MB' : 'KB'
  return sizeText(bytes, unit, new Intl.NumberFormat(locale, { maximumFractionDigits }))
}

export function storageGigabytes(bytes: number, locale: string): string {
  return sizeText(bytes, 'GB', withDigits(locale, 2))
}

export function storageCategorySize(bytes: number, locale: string): string {
  // Exactly 1 GB is still written as '1,024.0 MB'; one byte more gives '1.0 GB'.
  return sizeText(bytes, bytes > UNITS.GB ? 'GB' : 'MB', withDigits(locale, 1))
}

function sizeText(bytes: number, unit: keyof typeof UNITS, format: Intl.NumberFormat): string {
  return `${format.format(bytes / UNITS[unit])} ${unit}`
}

function withDigits(locale: string, digits: number): Intl.NumberFormat {
  // Equal limits keep trailing zeros, so half a gigabyte reads '0.50'.
  return new Intl.NumberFormat(locale, {
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  })
}
