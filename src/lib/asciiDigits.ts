/** An iPhone's number pad types the digits of its keyboard's language, such as ١٢٣ or १२३. */
export const asciiDigits = (text: string): string =>
  text
    .replace(/[٠-٩۰-۹၀-၉]/g, (digit) => String(digit.charCodeAt(0) % 16))
    .replace(/[०-९০-৯]/g, (digit) => String((digit.charCodeAt(0) % 16) - 6))
