/** Some books are written in another account's name, so that the server has something to refuse. */
export const isSomebodyElses = (title: string) => title.endsWith('9')
