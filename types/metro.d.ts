/** What the bundler adds to `require`. */
declare namespace NodeJS {
  interface Require {
    context(
      folder: string,
      recursive: boolean,
      pattern: RegExp,
    ): { keys(): string[]; <Module>(file: string): Module }
  }
}
