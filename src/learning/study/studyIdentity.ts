/** The id of a word or a space in the form in which its public id and its UUID are equal. */
export const studyIdentity = (id: string): string =>
  id
    .replace(/^(spc|idn)_/, '')
    .replaceAll('-', '')
    .toLowerCase()
