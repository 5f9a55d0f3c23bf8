import { camera } from '../phone';

/** What the phones' cameras record. Nothing else in the folder is touched. */
const isVideo = (name: string) => /\.(MOV|mp4)$/.test(name);

/** Deletes the videos that the app was closed with. */
export async function deleteLeftRecordings(): Promise<void> {
  const { videos } = camera();
  const files = await videos.list();
  await Promise.allSettled(
    files.filter(({ name }) => isVideo(name)).map(({ fullPath }) => videos.remove(fullPath)),
  );
}
