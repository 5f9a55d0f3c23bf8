import { type Phone, phone, phoneError } from '../phone';

export const bundleFileName = 'daxel-mobile-remote-code.json';

/** A phone reports a change before it is safely stored, and the app restarts right after. */
const timeToStore = 1000;

const wait = (time: number) => new Promise(resolve => setTimeout(resolve, time));

function files(): Phone['files'] {
  const shell = phone();
  if (!shell) throw new Error('Only a phone stores a code bundle');
  return shell.files;
}

export async function readStoredBundle(): Promise<string> {
  const { platform, version } = phone()?.device ?? {};
  // There a file that was written shortly before can't be read at once.
  const isSlow = platform === 'Android' && Number.parseInt(version ?? '', 10) >= 13;
  await wait(isSlow ? 700 : 1);
  try {
    return await files().read(bundleFileName);
  } catch (error) {
    const { code, message } = phoneError(error);
    if (code === 1) console.error(`Code bundle not found in the device storage. FileError code: ${code}`);
    else console.error('Error trying to read the content file:', message);
    throw error;
  }
}

/** A write that fails leaves no part of the file behind. */
export async function storeBundle(text: string): Promise<void> {
  try {
    await files().write(bundleFileName, text);
  } catch (error) {
    console.error('Error on storing the JSON file in the device storage.', phoneError(error));
    deleteStoredBundle().catch(() => {});
    throw error;
  }
  await wait(timeToStore);
}

/** A missing file counts as deleted. What the app tells about the bundle goes with it. */
export async function deleteStoredBundle(): Promise<void> {
  const isDeleted = await removeFile();
  localStorage.removeItem('k7r_dm_bundle_details');
  if (isDeleted) await wait(timeToStore);
}

/** False when there was none. */
async function removeFile(): Promise<boolean> {
  try {
    await phone()?.files.remove(bundleFileName);
    return phone() !== undefined;
  } catch (error) {
    const { code } = phoneError(error);
    if (code === 1) return false;
    console.error(
      `_deleteCodeBundleFromDevice was unable to delete the code bundle. FileError code: ${code}`,
    );
    throw error;
  }
}
