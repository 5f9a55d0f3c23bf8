import type { DAXELMobile } from '../app/DAXELMobile';
import { markup } from '../ui';

declare module '../start/classes' {
  interface ScreenClasses {
    DMLogin: typeof DMLogin;
  }
}

/** A first page that shows the app at work; sign-in takes its place. */
export class DMLogin {
  isAppLockedByUser = false;
  isUserAuthenticatedByAnyMethod = false;

  constructor(readonly parent: DAXELMobile) {}

  render(): HTMLElement {
    const page = markup`
      <div class="ui-page">
        <header class="ui-header"><h1>DAXEL Mobile</h1></header>
        <main class="ui-content">
          <p>This build can ask the health record who you are.</p>
          <button class="ui-button ui-primary" type="button">Ask the health record</button>
          <p role="status"></p>
        </main>
        <footer class="ui-footer"><small>(v${this.parent.appVersion})</small></footer>
      </div>`.toElement();
    page.querySelector('button')?.addEventListener('click', () => this._ask(page));
    return page;
  }

  _checkAuthenticationMethodToUse(_isOpening: boolean, onUserAuthenticated?: () => void): void {
    onUserAuthenticated?.();
  }

  private _ask(page: HTMLElement): void {
    const uncover = this.parent.showLoad(page);
    this.parent.apiCall(
      true,
      '/user/get/me',
      { username: 'demo' },
      ({ user_id }) => {
        uncover();
        const status = page.querySelector('[role=status]');
        if (status) status.textContent = `The health record knows you as user ${user_id}.`;
      },
      failure => {
        uncover();
        this.parent.reportFailure(failure, {
          component: 'DMLogin',
          method: '_ask',
          resource: '/user/get/me',
        });
        this.parent.showNetworkErrorDialog(
          () => this._ask(page),
          () => {},
        );
      },
    );
  }
}
