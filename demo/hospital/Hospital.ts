import { setTimeout as sleep } from 'node:timers/promises';
import type { AuthorizeResult, SiteCodeProfile } from '../../src/app/session/sessionResources';
import type { PushPayload } from '../phone/pushPresets';
import { bundleProfile } from './bundles';
import { publicKey, readPassword } from './passwords';
import { HttpError, invalidPassword, invalidUser, Refusal, refusedUsers } from './refusals';
import { type HospitalData, seed } from './seed';
import type { User } from './session';
import { type Site, sites } from './sites';
import type { AnyResource, Exchange, Failure, Received } from './types';

interface Switch {
  resource: AnyResource;
  failure: Failure;
  struck: number;
  lifted: Promise<void>;
  lift: () => void;
}

/** One simulated hospital: what it knows, who is signed in, what it was asked and what is to fail. */
export class Hospital {
  readonly data: HospitalData;
  /** Its own copy: a test may change features and profile. */
  readonly site: Site;
  /** Set by the server it stands on. */
  address = '';
  /** Takes a notification to a phone; set by the server, too. */
  carry = (_registration: string, _payload: PushPayload): void => {};

  private readonly _exchanges: Exchange[] = [];
  private readonly _switches = new Map<number, Switch>();
  private readonly _sessions = new Map<string, User>();
  private _count = 0;
  /** Phones ignore those that they have seen, also before the hospital was opened. */
  private _lastNotification = Date.now();

  constructor(
    readonly siteCode = 'DEMO',
    site: Site = sites.DEMO,
  ) {
    this.site = structuredClone(site);
    this.data = seed();
  }

  /** Makes a resource fail until the function returned is called. The newest failure that fits a request strikes. */
  fail<R extends AnyResource>(resource: R, failure: Failure<R>): () => void {
    const id = this.addFailure(resource, failure);
    return () => this.liftFailure(id);
  }

  addFailure(resource: AnyResource, failure: Failure): number {
    let lift = () => {};
    const lifted = new Promise<void>(resolve => {
      lift = resolve;
    });
    const id = ++this._count;
    this._switches.set(id, { resource, failure, struck: 0, lifted, lift });
    return id;
  }

  liftFailure(id: number): void {
    this._switches.get(id)?.lift();
    this._switches.delete(id);
  }

  get failures(): { id: number; resource: AnyResource; failure: Failure }[] {
    return [...this._switches].map(([id, { resource, failure }]) => ({ id, resource, failure }));
  }

  /** What was asked of a resource so far, the oldest first. */
  received<R extends AnyResource>(resource: R): Received<R>[] {
    return this.exchanges(resource).map(({ request }) => request);
  }

  /** The same with address, headers and body. */
  exchanges<R extends AnyResource>(resource: R): Exchange<R>[] {
    return this._exchanges.filter((exchange): exchange is Exchange<R> => exchange.resource === resource);
  }

  /** The last few requests, the newest first. */
  get latest(): Exchange[] {
    return this._exchanges.slice(-20).reverse();
  }

  /** Notes a request and has it answered, or lets it fail. */
  async carryOut<T>(exchange: Exchange, work: () => T): Promise<T> {
    this._exchanges.push(exchange);
    const found = [...this._switches.values()].reverse().find(it => strikes(it, exchange));
    if (!found) return work();
    found.struck++;
    const { cut, lost, status, reason, body, refused, delay, silent } = found.failure;
    const fails = cut || status !== undefined || refused !== undefined;
    const answer = fails ? undefined : attempt(work);
    if (delay) await sleep(delay, undefined, { ref: false });
    if (silent) await found.lifted;
    if (cut || lost) throw new HttpError(0);
    if (answer) return answer();
    throw status === undefined ? new Refusal(refused ?? '') : new HttpError(status, body, reason);
  }

  /** Notifies the phones on which these users have signed in last; without users, all phones. */
  push(notification_type: string, content: object, users?: readonly number[]): void {
    for (const [registration, user] of this.data.phones) {
      if (users && !users.includes(user)) continue;
      // Phones in two windows share the memory of what they have seen: each gets an id of its own.
      const notification_id = ++this._lastNotification;
      this.carry(registration, { ...content, notification_id, notification_type, contains_phi: 0 });
    }
  }

  /** Checks a user name and a password in the form of this site. */
  signIn(username: string, password: string): User {
    const refusal = refusedUsers[username];
    if (refusal) throw refusal();
    const user = this.data.users.find(it => it.username === username);
    if (!user) throw invalidUser();
    if (readPassword(password, this.site.authType) !== user.password) throw invalidPassword();
    return user;
  }

  openSession(user: User): AuthorizeResult {
    const session_id = 70_000 + ++this._count;
    const key = crypto.randomUUID();
    const common = {
      user_id: user.userId,
      web_api_url: `${this.address}/api`,
      auth_type: this.site.authType,
    };
    if (this.site.authType === 'TOKEN') {
      this._sessions.set(`Bearer ${key}`, user);
      return { access_token: key, ...common };
    }
    this._sessions.set(`${session_id} ${key}`, user);
    return { session_id, session_key: key, ...common };
  }

  /** The application server forgets who has signed in. */
  endSessions(): void {
    this._sessions.clear();
  }

  /** Refuses a request that belongs to no open session. */
  checkSession(url: URL, headers: Headers): void {
    const { searchParams: query } = url;
    const session =
      this.site.authType === 'TOKEN'
        ? (headers.get('authorization') ?? '')
        : `${query.get('session_id')} ${query.get('session_key')}`;
    if (!this._sessions.has(session)) throw new HttpError(401, 'No such session');
  }

  user(id: number): User {
    const user = this.data.users.find(it => it.userId === id);
    if (!user) throw new Refusal(`No user ${id}`);
    return user;
  }

  has(feature: string): boolean {
    return this.site.features.includes(feature);
  }

  get profile(): SiteCodeProfile {
    return {
      client_id: `sim-${this.siteCode.toLowerCase()}`,
      current_app_version: '4.10.0',
      minimum_app_version: '4.0.0',
      client_daxel_version: '9.2.0',
      features: this.site.features.map(feature_name => ({ feature_name, active: true })),
      web_api_url: `${this.address}/api`,
      proxy_location: `${this.address}/proxy`,
      server: 'https://record.example.org',
      domain: 'sim',
      report_name: 'sim_daxel_mobile',
      auth_type: this.site.authType,
      user_pw_pub_key: publicKey,
      ...bundleProfile(this),
      ...this.site.profile,
    };
  }
}

/** Does it now and tells later how it went. */
function attempt<T>(work: () => T): () => T {
  try {
    const value = structuredClone(work());
    return () => value;
  } catch (error) {
    return () => {
      throw error;
    };
  }
}

function strikes({ resource, failure, struck }: Switch, exchange: Exchange): boolean {
  const request: object = exchange.request ?? {};
  return (
    resource === exchange.resource &&
    struck < (failure.times ?? Number.POSITIVE_INFINITY) &&
    Object.entries(failure.when ?? {}).every(
      ([name, value]) => JSON.stringify(Reflect.get(request, name)) === JSON.stringify(value),
    )
  );
}
