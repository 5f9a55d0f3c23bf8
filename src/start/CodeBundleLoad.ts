import { phone } from '../phone';
import { markup } from '../ui';
import { openBundle } from './codeBundle';
import { injectFiles, injectionItems, removeInjectedFiles, removePackagedFiles } from './injectedFiles';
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

/**
 * Puts the stored bundle in the place of the packaged screens. A bundle that doesn't get through has a second
 * try; then it is deleted, and the app restarts on the packaged screens. There is one load for a run of the app.
 */
class CodeBundleLoad {
  bundleId: string | undefined;

  /** The bundle's scripts, and whether each has registered. */
  jsFilesToBeInjected: { name: string; executed: boolean }[] = [];
  attemptsLoadCodeBundle = 0;
  globalCallbackCodeBundleInjected: (() => void) | undefined;
  /** Runs from the end of the injection until all scripts have registered. */
  timeOutCheckAllJSfilesExecuted: ReturnType<typeof setTimeout> | undefined;
  readonly delayToCheckAllJSfilesExecuted = 2000;
  private _registeredId = '';

  /** The callback creates the application object. The load has succeeded when it returns without an error. */
  async start(callback?: () => void): Promise<void> {
    this.globalCallbackCodeBundleInjected = callback;
    if (!localStorage.getItem('k7r_code_bundle_identifier')) return;
    showLoadingPage();
    if (this.attemptsLoadCodeBundle === 0) {
      const starts = Number(localStorage.getItem(unfinishedStarts));
      if (starts > 1) return this.onAllScriptFilesExecuted(false);
      localStorage.setItem(unfinishedStarts, String(starts + 1));
    }

    try {
      const { files, bundle_details } = await openBundle(await readStoredBundle());
      if (bundle_details) localStorage.setItem('k7r_dm_bundle_details', JSON.stringify(bundle_details));
      const items = injectionItems(files);
      this.jsFilesToBeInjected = items
        .filter(({ type }) => type === 'text/javascript')
        .map(({ name }) => ({ name, executed: false }));
      injectFiles(items);
    } catch (error) {
      return this.onFailedInjection(error);
    }
    this.timeOutCheckAllJSfilesExecuted = setTimeout(
      () => this._retry(),
      this.delayToCheckAllJSfilesExecuted,
    );
    this._completeOnceExecuted();
  }

  register(bundleId: string, fileName: string): void {
    if (this.jsFilesToBeInjected.length === 0) {
      console.warn(`The code bundle ${bundleId} registers ${fileName}, but no bundle is being loaded.`);
      return;
    }
    this._registeredId = bundleId;
    const file = this.jsFilesToBeInjected.find(({ name, executed }) => name === fileName && !executed);
    if (file) file.executed = true;
    // During the injection the files that follow are still missing.
    if (this.timeOutCheckAllJSfilesExecuted !== undefined) this._completeOnceExecuted();
  }

  async onAllScriptFilesExecuted(isComplete: boolean): Promise<void> {
    if (isComplete && this._openApp()) {
      localStorage.setItem('k7r_code_bundle_successfully_loaded', 'true');
      localStorage.removeItem(unfinishedStarts);
      window.daxelMobile?.mediator.broadcast('BundleLoaded', [this._registeredId]);
      return;
    }
    localStorage.setItem('k7r_code_bundle_successfully_loaded', 'false');
    localStorage.removeItem(unfinishedStarts);
    showLoadingPage();
    await deleteStoredBundle().catch(() => {}); // logged there; the app no longer reads the file
    location.reload();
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

  private _completeOnceExecuted(): void {
    const files = this.jsFilesToBeInjected;
    if (files.length === 0 || files.some(({ executed }) => !executed)) return;
    this._endAttempt();
    void this.onAllScriptFilesExecuted(true);
  }

  private _retry(): void {
    this._endAttempt();
    if (this.attemptsLoadCodeBundle > 0) {
      void this.onAllScriptFilesExecuted(false);
      return;
    }
    this.attemptsLoadCodeBundle++;
    removeInjectedFiles();
    void this.start(this.globalCallbackCodeBundleInjected);
  }

  private _endAttempt(): void {
    clearTimeout(this.timeOutCheckAllJSfilesExecuted);
    this.timeOutCheckAllJSfilesExecuted = undefined;
    this.jsFilesToBeInjected = [];
  }

  private _openApp(): boolean {
    this.bundleId = this._registeredId;
    hideLoadingPage();
    removePackagedFiles();
    try {
      this.globalCallbackCodeBundleInjected?.();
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
