/*
 * Turns a list of field definitions into a function that binds one account setting per field, with
 * a `read` that joins them into one value. The definitions are checked once, at the start; binding
 * happens at each call, for whoever is signed in then. Every bound field carries a `restore` step
 * that its own reads run first, and through it the old combined value reaches the fields. The
 * joint read goes through the same settings, so it triggers the same take-over.
 */
import type { SettingDefinition } from '@/lib/device/localSetting'
import { queryGuard } from '@/lib/query/accountSession'
import { replicaRead, type ReadContract } from '@/lib/query/reads'
import { createAccountSetting, type AccountSetting } from './accountSettings'
import { importFields, type CombinedSetting } from './fieldImport'

export type FieldDefinitions<Fields> = {
  [Name in keyof Fields]: SettingDefinition<Fields[Name]>
}
export type FieldSettings<Fields> = { [Name in keyof Fields]: AccountSetting<Fields[Name]> }

export type SettingFields<Fields> = {
  (): FieldSettings<Fields>
  /** All fields as one value. */
  read(): ReadContract<Fields>
}

const MOST_FIELDS = 16

/**
 * Splits a setting that held several values under one key into one setting for each of them, so that
 * two devices can change two of them at once. The old value is taken over at the first read.
 */
export function accountSettingFields<Fields extends Record<string, unknown>>(
  source: CombinedSetting,
  fields: FieldDefinitions<Fields>,
): SettingFields<Fields> {
  const definitions = Object.entries(fields) as [string, SettingDefinition<unknown>][]
  // A set drops duplicates: two fields that share a key leave it smaller than the list, and the
  // definition is refused.
  const keys = new Set(definitions.map(([, { key }]) => key))
  const isValid =
    definitions.length > 0 &&
    definitions.length <= MOST_FIELDS &&
    keys.size === definitions.length &&
    !keys.has(source.key)
  if (!isValid) throw new Error('Invalid independent resource fields.')

  const bind = () => {
    const guard = queryGuard()
    const settings = definitions.map(([name, definition]) => {
      // Each field's `restore` is given all the definitions and not just its own, together with
      // the guard of the session it was bound in.
      const restore = importFields({ source, fields: definitions, guard })
      return [name, createAccountSetting({ definition, restore })] as const
    })
    return Object.fromEntries(settings) as FieldSettings<Fields>
  }
  const read = () => {
    // Binds when `read` is called, not when the query runs, so calling it without a signed-in
    // account throws at once.
    const settings = Object.entries(bind()) as [string, AccountSetting<unknown>][]
    // Names and keys are both part of the query key, so that groups with different fields don't
    // share one cached value.
    const names = definitions.map(([name, { key }]) => [name, key])
    return replicaRead(
      ['state-resource-fields', names],
      ['account_settings'],
      async () => {
        // The fields are read side by side. If one of them fails, the whole value fails, and no
        // half-filled object is returned.
        const values = settings.map(async ([name, setting]) => [
          name,
          await setting.get({ freshness: 'source-current' }),
        ])
        return Object.fromEntries(await Promise.all(values)) as Fields
      },
      { languageIndependent: true },
    )
  }
  return Object.assign(bind, { read })
}
