import { codeBundleLoad } from './CodeBundleLoad';
import { type CodeBundleError, fetchBundle } from './fetchBundle';
import { type InjectionItem, injectFiles, removeInjectedFiles, removePackagedFiles } from './injectedFiles';
import { bundleFileName, deleteStoredBundle, storeBundle } from './storedBundle';

export type { CodeBundleError };

/** Screens that a site delivers in place of the packaged ones: their download, their start and their removal. */
export class DMRemoteCodeLoading {
  readonly filenameRemoteCode = bundleFileName;

  /** Runs the stored bundle; the callback then creates the application object. After a failure the app restarts instead. */
  _loadCodeFromStorage(callbackCodeBundleInjected?: () => void): void {
    void codeBundleLoad.start(callbackCodeBundleInjected);
  }

  /** Fetches a bundle for the next start. One of the two callbacks runs, once. */
  _downloadCodeFromRemote(
    siteCodeIdentifier: string,
    downloadUrl: string,
    fnOnProcessDone: () => void,
    fnOnErrorProcess: (error: CodeBundleError) => void,
  ): void {
    this._download(siteCodeIdentifier, downloadUrl).then(error =>
      error ? fnOnErrorProcess(error) : fnOnProcessDone(),
    );
  }

  /** Takes the bundle's elements out of the document, by default after its file was deleted. */
  _cleanContentInjected(
    deleteBundleFile = true,
    fnOnDeletedFiles?: () => void,
    fnOnDeletedFilesError?: () => void,
  ): void {
    const clean = () => {
      removeInjectedFiles();
      fnOnDeletedFiles?.();
    };
    if (!deleteBundleFile) {
      clean();
      return;
    }
    this._deleteCodeBundleFromDevice().then(clean, error => {
      console.error("Error on delete the json file from the device's storage:", error);
      fnOnDeletedFilesError?.();
    });
  }

  /** A missing file counts as deleted. */
  _deleteCodeBundleFromDevice(): Promise<void> {
    return deleteStoredBundle();
  }

  _injectContentFilesToIndex(listFilesToInject: InjectionItem[]): void {
    injectFiles(listFilesToInject);
  }

  _disableDefaultScriptsStyles(): void {
    removePackagedFiles();
  }

  _showLoadingPage(): void {
    codeBundleLoad.showIndicator();
  }

  _hideLoadingPage(): void {
    codeBundleLoad.hideIndicator();
  }

  private async _download(identifier: string, url: string): Promise<CodeBundleError | undefined> {
    const bundle = await fetchBundle(url);
    if (typeof bundle !== 'string') return bundle;
    const notStored: CodeBundleError = {
      title: 'Failure to Initialize - Startup Error',
      description:
        'Please try again. If this issue persists, please either re-install the mobile app from the app store, or contact support.',
    };
    if (localStorage.getItem('k7r_code_bundle_identifier')) {
      try {
        await deleteStoredBundle();
      } catch {
        return notStored;
      }
      removeInjectedFiles();
      // A start that finds an identifier expects a file.
      localStorage.removeItem('k7r_code_bundle_identifier');
    }
    try {
      await storeBundle(bundle);
    } catch {
      this._cleanContentInjected();
      return notStored;
    }
    localStorage.setItem('k7r_code_bundle_identifier', identifier);
    return undefined;
  }
}
