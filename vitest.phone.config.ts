import { fileURLToPath } from 'node:url'
import { defineConfig, mergeConfig } from 'vitest/config'
import { buildSql } from './scripts/phone/buildSql.ts'
import base from './vitest.config.ts'

const path = (relative: string) => fileURLToPath(new URL(relative, import.meta.url))

// The tests of what is stored, once more with the phone's own database code.
const config = mergeConfig(
  base,
  defineConfig({
    resolve: {
      alias: [
        { find: /^@\/platform\/sql$/, replacement: path('src/platform/sql/index.ts') },
        { find: '@op-engineering/op-sqlite', replacement: path('scripts/phone/opSqlite.ts') },
      ],
    },
    test: { env: { PELTO_PHONE_SQL: await buildSql() } },
  }),
)
config.test.include = [
  'src/platform/sql/*.test.ts',
  'src/lib/{account-sync,actions,commands,device,replica,session,state,sync}/**/*.test.{ts,tsx}',
  'src/{dictionary/store,learning/{content,saves,study}}/**/*.test.{ts,tsx}',
]
export default config
