import { phone, phoneError } from '../phone';

export interface CodeBundleError {
  title: string;
  description: string;
}

/**
 * Screens that a site delivers in place of the packaged ones. This build can't run them yet:
 * a download fails, and the packaged screens stay.
 */
export class DMRemoteCodeLoading {
  readonly filenameRemoteCode = 'daxel-mobile-remote-code.json';

  _loadCodeFromStorage(callback: () => void): void {
    callback();
  }

  _downloadCodeFromRemote(
    _siteCodeIdentifier: string,
    _downloadUrl: string,
    _fnOnProcessDone: () => void,
    fnOnErrorProcess: (error: CodeBundleError) => void,
  ): void {
    fnOnErrorProcess({
      title: 'Service Unavailable',
      description: 'Please try again later. If this issue persists, please contact support.',
    });
  }

  _cleanContentInjected(
    deleteBundleFile = true,
    fnOnDeletedFiles?: () => void,
    fnOnDeletedFilesError?: () => void,
  ): void {
    if (deleteBundleFile) {
      this._deleteCodeBundleFromDevice().then(fnOnDeletedFiles, fnOnDeletedFilesError);
    } else {
      fnOnDeletedFiles?.();
    }
  }

  /** A missing file counts as deleted. */
  async _deleteCodeBundleFromDevice(): Promise<void> {
    try {
      await phone()?.files.remove(this.filenameRemoteCode);
    } catch (error) {
      if (phoneError(error).code !== 1) throw error;
    }
  }
}
