import type { DAXELMobile } from '../app/DAXELMobile';
import type { PushNotificationPayload } from '../inbox/events';
import type { PushNotification } from '../phone';
import { processedNotifications } from './processedNotifications';
import { readPayload, withContent } from './pushPayload';

/**
 * Tells the screens of each notification that arrives, and the start router of each that was tapped.
 * Nothing is shown or opened over a sign-in page: a tap waits for the unlock.
 */
export class NotificationDispatch {
  /** The last tap decides which page opens. */
  private _taps = 0;
  private _badgeRequests = 0;

  constructor(private readonly _setBadge: (count: number) => void) {}

  receive(notification: PushNotification): void {
    const app = window.daxelMobile;
    // A tap may start the app, and be told before there is an application object.
    if (app) afterUnlock(app, () => this._handle(app, notification));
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
    if (isNew && notificationUUID && app.loggedIn) this._relay(app, payload, isTapped);
    else if (isTapped) this._tap(app, payload);
    else console.info(`Push notification ignored: ${name}`);
    this._refreshBadge(app);
  }

  /** Content about a patient is read from the server first. */
  private _relay(app: DAXELMobile, payload: PushNotificationPayload, isTapped: boolean): void {
    if (payload.contains_phi !== 1) {
      this._tell(app, payload, isTapped);
      return;
    }
    const { notification_id } = payload;
    const tap = this._taps;
    const isWaitedFor = () => isTapped && tap === this._taps;
    // An app that locks meanwhile opens the inbox after the unlock.
    if (isTapped) location.hash = 'inbox';
    new Promise<PushNotificationPayload>((resolve, reject) => {
      app.apiCall(
        !isTapped,
        '/notification/read',
        { notification_id },
        reply => resolve(withContent(payload, reply)),
        reject,
        false,
        isTapped ? { timeout: 10_000 } : {},
      );
    }).then(
      complete => afterUnlock(app, () => this._tell(app, complete, isWaitedFor())),
      failure => {
        app.reportFailure(failure, {
          component: 'PushNotificationRegistration',
          method: '_relay',
          resource: '/notification/read',
          payload: { notification_id },
        });
        processedNotifications.remove(notification_id);
        if (isWaitedFor()) afterUnlock(app, () => this._tap(app, payload));
      },
    );
  }

  private _tell(app: DAXELMobile, payload: PushNotificationPayload, opensPage: boolean): void {
    try {
      app.mediator.broadcast(payload.notification_type, [payload, true]);
    } catch (error) {
      reportError(error); // the tap still opens its page
    }
    if (opensPage) this._tap(app, payload);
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
        if (request === this._badgeRequests && typeof count === 'number') this._setBadge(count);
      },
      failure => console.error('Error retrieving badge number from the API:', failure),
      false,
    );
  }
}

/** Runs it at once, or when the user of this session has authenticated again. */
function afterUnlock(app: DAXELMobile, run: () => void): void {
  const isLocked =
    app.loggedIn && app.pageHistory.some(({ page }) => page.isConnected && page.matches('.k7r-dm-sign-in'));
  if (isLocked) app.session.after(500, () => afterUnlock(app, run));
  else run();
}
