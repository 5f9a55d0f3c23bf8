import { phone } from '../phone';
import { markup } from '../ui';
import { openBundle } from './codeBundle';
import {
  disableDefaultScriptsStyles,
  injectContentFilesToIndex,
  injectionItems,
  removeInjectedFiles,
} from './injectedFiles';
import { remember } from './remember';
import { hideLoadingPage, showLoadingPage } from './startPages';
import { deleteStoredBundle, readStoredBundle } from './storedBundle';

declare global {
  interface Window {
    /** The last statement of each bundle script: it has run to its end. */
    registerCodeBundleFile(bundleId: string, fileName: string): void;
  }
}

/** Starts that the stored bundle has not got through, such as one that hung until the user closed the app. */
const unfinishedStarts = 'k7r_code_bundle_unfinished_starts';

/** Puts the stored bundle in the place of the packaged screens. There is one load for a run of the app. */
class CodeBundleLoad {
  bundleId: string | undefined;
  /** The bundle's scripts, and whether each has registered. */
  jsFilesToBeInjected: { name: string; executed: boolean }[] = [];
  readonly delayToCheckAllJSfilesExecuted = 2000;
  private _registeredId = '';

  /**
   * The callback creates the application object. A bundle whose scripts don't all run has a second try; then, or when
   * the callback fails, it is deleted, and the app restarts on the packaged screens.
   */
  async start(callbackCodeBundleInjected?: () => void): Promise<void> {
    if (!localStorage.getItem('k7r_code_bundle_identifier')) return;
    showLoadingPage();
    const starts = Number(localStorage.getItem(unfinishedStarts));
    remember(unfinishedStarts, String(starts + 1));
    let isExecuted: boolean;
    try {
      isExecuted = starts < 2 && ((await this._inject()) || (await this._inject()));
    } catch (error) {
      await this.onFailedInjection(error);
      return;
    }
    const isRunning = isExecuted && this._openApp(callbackCodeBundleInjected);
    localStorage.removeItem(unfinishedStarts);
    remember('k7r_code_bundle_successfully_loaded', String(isRunning));
    if (isRunning) {
      window.daxelMobile?.mediator.broadcast('BundleLoaded', [this._registeredId]);
      return;
    }
    showLoadingPage();
    await deleteStoredBundle().catch(() => {}); // logged there; the app no longer reads the file
    location.reload();
  }

  register(bundleId: string, fileName: string): void {
    const file = this.jsFilesToBeInjected.find(({ name, executed }) => name === fileName && !executed);
    if (file) file.executed = true;
    else console.warn(`The code bundle ${bundleId} registers ${fileName}, which is not being loaded.`);
    this._registeredId = bundleId;
  }

  /** What is stored is no bundle: the user starts anew at the site code. */
  async onFailedInjection(error: unknown): Promise<void> {
    console.error("Error on reading the file from the device's storage: ", error);
    await deleteStoredBundle().catch(() => {});
    for (const content of document.body.querySelectorAll('.ui-content')) {
      content.removeAttribute('style');
      content.replaceChildren(
        markup`<div class="k7r-dm-restart" role="alert">
          <p><b><big>Something unexpected has occurred.</big></b></p>
          <p>The app will now restart. If this error persists, please contact technical support.</p>
        </div>`.toFragment(),
      );
    }
    phone()?.hideSplash();
    localStorage.clear();
    sessionStorage.clear();
    setTimeout(() => location.reload(), 6000);
  }

  /** Whether all scripts have run to their end. */
  private async _inject(): Promise<boolean> {
    const { files, bundle_details } = await openBundle(await readStoredBundle());
    if (bundle_details) remember('k7r_dm_bundle_details', JSON.stringify(bundle_details));
    const items = injectionItems(files);
    const scripts = items.filter(({ type }) => type === 'text/javascript');
    this.jsFilesToBeInjected = scripts.map(({ name }) => ({ name, executed: false }));
    const isExecuted = () => scripts.length > 0 && this.jsFilesToBeInjected.every(({ executed }) => executed);

    removeInjectedFiles(); // of the try before
    injectContentFilesToIndex(items);
    if (!isExecuted()) await new Promise(resolve => setTimeout(resolve, this.delayToCheckAllJSfilesExecuted));
    return isExecuted();
  }

  private _openApp(callback?: () => void): boolean {
    this.bundleId = this._registeredId;
    hideLoadingPage();
    disableDefaultScriptsStyles();
    try {
      callback?.();
      return true;
    } catch (error) {
      reportError(error);
      return false;
    }
  }
}

export const codeBundleLoad = new CodeBundleLoad();

/** The name of the bundle whose screens are running; nothing while they are the packaged ones. */
export const runningBundleId = (): string | undefined => codeBundleLoad.bundleId;

window.registerCodeBundleFile = (bundleId, fileName) => codeBundleLoad.register(bundleId, fileName);
