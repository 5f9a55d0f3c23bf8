import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import type { Session } from '../app/session/Session';
import { layoutRequest, readLayout } from '../chart/layout';
import type { PageLayout } from '../chart/resources';
import { identityOf, type PatientRowRecord, pageIdOf, type RowIdentity } from '../records/records';

interface KnownLayout {
  /** Absent where it has turned out to differ: each chart asks for its own. */
  layout?: PageLayout;
  askedAt: number;
}

type Chart = RowIdentity & { page_id: number };

const hour = 3_600_000;
const known = new WeakMap<Session, Map<string, KnownLayout>>();

/** All patients of a team have the same layout. Empty: the site chooses one for each visit. */
export function layoutKey({ service_cd, team_id, sub_team_id, page_id }: Chart): string {
  return page_id > 0 ? [page_id, service_cd, team_id, sub_team_id].join('-') : '';
}

function layoutsOf({ session }: DAXELMobile): Map<string, KnownLayout> {
  const layouts = known.get(session) ?? new Map<string, KnownLayout>();
  known.set(session, layouts);
  return layouts;
}

function find(app: DAXELMobile, chart: Chart): KnownLayout | undefined {
  const found = layoutsOf(app).get(layoutKey(chart));
  return found && Math.abs(Date.now() - found.askedAt) < hour ? found : undefined;
}

/** The layout of a chart, if it has been asked for within the hour. */
export function knownLayout(app: DAXELMobile, chart: Chart): PageLayout | undefined {
  return find(app, chart)?.layout;
}

/** The site has changed it, or has another one for some visits. */
export function forgetLayout(app: DAXELMobile, chart: Chart): void {
  layoutsOf(app).set(layoutKey(chart), { askedAt: Date.now() });
}

/** Asks for the layouts of the first teams of a list, so that the charts open without a further question. */
export function askLayouts(app: DAXELMobile, rows: readonly PatientRowRecord[]): void {
  const charts = new Map(
    rows.map(row => ({ ...identityOf(row), page_id: pageIdOf(row) })).map(chart => [layoutKey(chart), chart]),
  );
  charts.delete('');
  for (const [key, chart] of [...charts].slice(0, 4)) {
    if (find(app, chart)) continue;
    const askedAt = Date.now();
    ask(app, '/data_page/config/get', layoutRequest(chart)).then(
      reply => {
        const layout = readLayout(reply);
        if (layout.page_id > 0 && layout.compdef.length >= 2) layoutsOf(app).set(key, { layout, askedAt });
      },
      () => {}, // the chart asks again, and tells
    );
  }
}
