import { tryAsk } from '../app/requests/ask';
import { insist } from '../app/requests/insist';
import { Latest } from '../app/requests/Latest';
import { isSame } from '../chart/joinVersions';
import { type LayoutWish, layoutRequest, missingLayoutReason, readLayout } from '../chart/layout';
import type { PageLayout } from '../chart/resources';
import { type AnyComponent, copyOf } from '../framework';
import { type Markup, markup } from '../ui';
import { forgetLayout, knownLayout, layoutKey } from './knownLayouts';

interface Listener {
  /** What the chart shows from now on. */
  layoutCame(layout: PageLayout): void;
  /** There is nothing to show: the page closes in a moment. */
  layoutMissing(): void;
  /** A layout that the site has changed waits for the end of that. */
  isWriting(): boolean;
}

/**
 * What the site shows in the chart on screen. A layout that is known from an earlier chart is taken at once, and the
 * hospital is asked meanwhile whether it still holds. A page without one closes.
 */
export class ChartLayout {
  private readonly _questions = new Latest();
  private _layout: PageLayout | undefined;
  /** The charts for which the hospital has named it; empty while it is only known from an earlier one. */
  private _checkedFor = '';
  /** It came while the user was writing. */
  private _newer: PageLayout | undefined;
  private _stopLeaving = () => {};

  /** The record is the page's own, which goes on to other patients. */
  constructor(
    private readonly _page: AnyComponent,
    private readonly _chart: LayoutWish,
    private readonly _listener: Listener,
  ) {}

  /** For the patient whose chart it is by now. Calls back unless the page closes instead. */
  async load(done = () => {}): Promise<void> {
    const { _page: page, _chart: chart, _layout: layout } = this;
    const { parent } = page;
    const isLatest = this._questions.start();
    this._stopLeaving();
    if (layout && this._checkedFor && this._checkedFor === layoutKey(chart)) {
      this._listener.layoutCame(layout);
      done();
      return;
    }
    this._layout = undefined;
    this._checkedFor = '';
    this._newer = undefined;
    const known = chart.encntr_class === undefined && knownLayout(parent, chart);
    if (known) {
      this._take(copyOf(known));
      done();
      void this._check(known, isLatest);
      return;
    }
    const reply = await insist(page, '_fetchLayout', '/data_page/config/get', layoutRequest(chart), {
      action: 'retrieve config',
      isLatest,
      dialog: {
        error_title: 'Unable to Load Handoff Data',
        error_description:
          'This is likely due to poor internet connectivity. Check your connection and try again or go back to the patient list.',
      },
    });
    if (isLatest()) {
      if (!reply) {
        parent.closePage(page.jqDom);
        return;
      }
      this._takeChecked(readLayout(reply));
    }
    done();
  }

  /** The user has ended writing. */
  takeNewer(): void {
    const { _newer: layout } = this;
    this._newer = undefined;
    if (layout) this._takeChecked(layout);
  }

  /** The site may have changed it within the hour, or the patient's team. */
  private async _check(known: PageLayout, isLatest: () => boolean): Promise<void> {
    const { _page: page, _chart: chart } = this;
    const request = layoutRequest(chart);
    const reply = await tryAsk(page, '_checkLayout', '/data_page/config/get', request, { isLatest });
    if (!reply || !('page_id' in reply) || !isLatest()) return; // an empty answer closes no chart
    const layout = readLayout(reply);
    if (isSame(layout, known)) {
      this._checkedFor = layoutKey(chart);
      return;
    }
    forgetLayout(page.parent, chart);
    this._newer = layout;
    if (!this._listener.isWriting()) this.takeNewer();
  }

  private _takeChecked(layout: PageLayout): void {
    this._checkedFor = layoutKey(this._chart);
    this._take(layout);
  }

  private _take(layout: PageLayout): void {
    const { parent, className } = this._page;
    if (layout.page_id <= 0) {
      this._listener.layoutMissing();
      const reason = missingLayoutReason(layout);
      this._leaveAfter(
        1000,
        markup`<p>${reason}</p><p>If this error persists, please contact IT services</p>`,
      );
      return;
    }
    this._layout = layout;
    this._listener.layoutCame(layout);
    if (layout.compdef.length >= 2) return;
    parent.mediator.broadcast('SetTeamFilter');
    parent.reportFailure("Unable to load patient's handoff page. Received an empty compDef. ", {
      component: className,
      method: '_fetchLayout',
      resource: '/data_page/config/get',
      payload: layoutRequest(this._chart),
    });
    this._leaveAfter(
      3000,
      `Failed to load the patient. This patient is not assigned to this team. Error: ${parent.errorCode}`,
    );
  }

  private _leaveAfter(milliseconds: number, reason: string | Markup): void {
    const { _page: page } = this;
    page.parent.showNotification(reason, { type: 'error' });
    this._stopLeaving = page.timeout(() => page.parent.closePage(page.jqDom), milliseconds);
  }
}
