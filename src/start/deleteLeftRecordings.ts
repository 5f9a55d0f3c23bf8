import { type Phone, phoneError } from '../phone';

/** As the phones' cameras name them. Nothing else in the folder is touched. */
const isVideo = (name: string) => /\.(MOV|mp4)$/.test(name);

/** Deletes the videos of patients that the app was closed with: nobody can send them any more. */
export async function deleteLeftRecordings({ videos }: Phone): Promise<void> {
  try {
    const files = await videos.list();
    const left = files.filter(({ name }) => isVideo(name));
    await Promise.all(left.map(({ fullPath }) => videos.remove(fullPath)));
  } catch (reason) {
    console.error('Recorded videos could not be deleted:', phoneError(reason).message);
  }
}
