import type { Database } from '../../database.ts'

type Report = { account_id: string; reason: string; note: string | null }

/** What learners have reported about a clip since a manager last judged it. */
export function createClipReports(database: Database) {
  const open = database.prepare<[string], Report>(
    `SELECT account_id, reason, note FROM clip_quality_reports AS report
     WHERE clip_id = ? AND NOT EXISTS (
       SELECT 1 FROM settled_reports WHERE account_id = report.account_id AND id = report.id)
     ORDER BY reported_at DESC`,
  )
  const settle = database.prepare(
    `INSERT OR IGNORE INTO settled_reports (account_id, id)
     SELECT account_id, id FROM clip_quality_reports WHERE clip_id = ?`,
  )

  return {
    summary(clipId: string) {
      const reports = open.all(clipId)
      const reasons = [...Map.groupBy(reports, ({ reason }) => reason)].map(([reason, given]) => ({
        reason,
        count: given.length,
        latestNote: given.find(({ note }) => note)?.note ?? undefined,
      }))
      return {
        openReporterCount: new Set(reports.map((report) => report.account_id)).size,
        reasons: reasons.sort((a, b) => b.count - a.count),
      }
    },
    settle: (clipId: string) => void settle.run(clipId),
  }
}
