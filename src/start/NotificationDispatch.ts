import type { DAXELMobile } from '../app/DAXELMobile';
import type { PushNotificationPayload } from '../inbox/events';
import type { PushNotification } from '../phone';
import { withoutData } from './monitoring';
import type { PushNotificationRegistration } from './PushNotificationRegistration';
import { processedNotifications } from './processedNotifications';
import { readPayload, withContent } from './pushPayload';

/** When content that can't be read is asked for again, in milliseconds. */
const pauses = [10_000, 30_000, 90_000];

/**
 * Tells the screens of each notification that arrives, and the start router of each that was tapped.
 * Nothing is shown or opened over a sign-in page: a tap waits for the unlock.
 */
export class NotificationDispatch {
  /** The last tap decides which page opens. */
  private _taps = 0;
  private _badgeRequests = 0;

  constructor(
    private readonly _registration: Pick<PushNotificationRegistration, 'isForOthers' | 'setBadge'>,
  ) {}

  receive(notification: PushNotification): void {
    const app = window.daxelMobile;
    // A tap may start the app, and be told before there is an application object; or wake it, and an idle session ends first.
    const isWaking =
      app?.loggedIn &&
      notification.additionalData?.isTapped &&
      localStorage.getItem('k7r_dm_app_in_background');
    if (app && !isWaking) afterUnlock(app, () => this._handle(app, notification));
    else setTimeout(() => this.receive(notification), 100);
  }

  private _handle(app: DAXELMobile, { additionalData = {} }: PushNotification): void {
    const { coldstart, isTapped = false, notificationUUID, notificationsGroupedContentList } = additionalData;
    const payload = readPayload(additionalData.daxelPayload);
    const name = `${payload?.notification_type} ${payload?.notification_id} (${notificationUUID})`;
    console.info(`Push notification ${isTapped ? 'tapped' : 'received'}: ${name}`);

    if (isTapped) this._taps++;
    if (isTapped && notificationsGroupedContentList && !app.loggedIn) processedNotifications.clear();
    if (isTapped && (coldstart || notificationsGroupedContentList)) {
      this._tap(app, payload);
      return;
    }

    const isNew = payload !== undefined && processedNotifications.add(payload.notification_id);
    // Signed out, there is no screen to tell: they all load afresh after the sign-in.
    if (payload && notificationUUID && app.loggedIn && (isNew || isTapped)) {
      void this._pass(app, payload, isNew, isTapped);
    } else if (isTapped) {
      this._tap(app, payload);
    } else {
      console.info(`Push notification ignored: ${name}`);
    }
    this._refreshBadge(app);
  }

  /** Tells the screens of a new one, and opens the page of a tapped one. */
  private async _pass(
    app: DAXELMobile,
    payload: PushNotificationPayload,
    isNew: boolean,
    isTapped: boolean,
    tries = 0,
  ): Promise<void> {
    const tap = this._taps;
    const { isForOthers } = this._registration;
    const isIncomplete = payload.contains_phi === 1 && (isNew || !namesItsPage(payload));
    const complete = isIncomplete && !isForOthers ? await this._read(app, payload, isTapped) : payload;
    afterUnlock(app, () => {
      if (isNew && complete && !isForOthers) this._tell(app, complete);
      else if (isNew) this._askAnew(app, payload, isForOthers ? undefined : pauses[tries]);
      if (isTapped && tap === this._taps) this._tap(app, complete ?? payload);
    });
  }

  /** Content about a patient is on the server. */
  private async _read(
    app: DAXELMobile,
    payload: PushNotificationPayload,
    isTapped: boolean,
  ): Promise<PushNotificationPayload | undefined> {
    const { notification_id } = payload;
    // An app that locks meanwhile opens the inbox after the unlock.
    if (isTapped) location.hash = 'inbox';
    try {
      return await new Promise((resolve, reject) => {
        app.apiCall(
          !isTapped,
          '/notification/read',
          { notification_id },
          reply => resolve(withContent(payload, reply)),
          reject,
          false,
          isTapped ? { timeout: 10_000 } : {},
        );
      });
    } catch (failure) {
      app.reportFailure(failure instanceof Error ? failure : String(failure), {
        component: 'PushNotificationRegistration',
        method: '_read',
        resource: '/notification/read',
        payload: { notification_id },
      });
      return undefined;
    }
  }

  /** It has brought nothing to show: the screens ask the server what is new for this user. */
  private _askAnew(app: DAXELMobile, payload: PushNotificationPayload, pause: number | undefined): void {
    const { notification_id } = payload;
    processedNotifications.remove(notification_id); // its next delivery counts as new
    app.mediator.broadcast('NewsMissed');
    if (pause === undefined) return;
    app.session.after(pause, () => {
      if (processedNotifications.add(notification_id))
        void this._pass(app, payload, true, false, pauses.indexOf(pause) + 1);
    });
  }

  private _tell(app: DAXELMobile, payload: PushNotificationPayload): void {
    try {
      app.mediator.broadcast(payload.notification_type, [payload, true]);
    } catch (error) {
      reportError(error); // the tap still opens its page
    }
  }

  /** What has no page of its own opens the inbox. */
  private _tap({ mediator }: DAXELMobile, payload?: PushNotificationPayload): void {
    switch (payload?.notification_type) {
      case 'NewReminder':
      case 'NewMessage':
      case 'NewConversation':
        mediator.broadcast(`Tap${payload.notification_type}`, [payload, false]);
        break;
      default:
        mediator.broadcast('TapNewReminder');
    }
  }

  private _refreshBadge(app: DAXELMobile): void {
    // A request without the password would count as a failed sign-in.
    if (!app.userId || !app.password) return;
    const request = ++this._badgeRequests;
    app.apiCall(
      true,
      '/inbox/count/get',
      { user_id: app.userId },
      ({ count }) => {
        if (request === this._badgeRequests && typeof count === 'number')
          void this._registration.setBadge(count);
      },
      failure => console.error('Error retrieving badge number from the API:', withoutData(String(failure))),
      false,
    );
  }
}

/** Only a conversation's page has to be named; the inbox is there for all else. */
function namesItsPage({ notification_type, conversation_id }: PushNotificationPayload): boolean {
  return !/^New(Message|Conversation)$/.test(notification_type) || conversation_id !== undefined;
}

/** The second factor is also looked after in the middle of a session. */
const signInPage = '.k7r-dm-sign-in:not(.k7r-dm-mfa)';

/** Runs it at once, or when the user of this session has authenticated again. */
function afterUnlock(app: DAXELMobile, run: () => void): void {
  const isLocked =
    app.loggedIn && app.pageHistory.some(({ page }) => page.isConnected && page.matches(signInPage));
  if (isLocked) app.session.after(500, () => afterUnlock(app, run));
  else run();
}
