import { codeBundleLoad } from './CodeBundleLoad';
import { type CodeBundleError, fetchBundle } from './fetchBundle';
import { removeInjectedFiles } from './injectedFiles';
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

  private async _download(identifier: string, url: string): Promise<CodeBundleError | undefined> {
    const bundle = await fetchBundle(url);
    if (typeof bundle !== 'string') return bundle;
    const earlier = localStorage.getItem('k7r_code_bundle_identifier');
    // A start that finds an identifier expects a file, also when the app is closed in the middle of this.
    localStorage.removeItem('k7r_code_bundle_identifier');
    try {
      if (earlier) await deleteStoredBundle();
      await storeBundle(bundle);
      localStorage.setItem('k7r_code_bundle_identifier', identifier);
    } catch {
      return {
        title: 'Failure to Initialize - Startup Error',
        description:
          'Please try again. If this issue persists, please either re-install the mobile app from the app store, or contact support.',
      };
    }
    // The screens that are running stay until the app restarts: their user may have gone on with them.
    return undefined;
  }
}
