const key = 'k7r_dm_pending_notifications';

function read(): string[] {
  return localStorage.getItem(key)?.split(',').filter(Boolean) ?? [];
}

/** The ids of the notifications that the app has dealt with. The inbox clears them when it shows its list. */
export const processedNotifications = {
  /** Whether it is a new one. */
  add(id: number | string): boolean {
    const ids = read();
    if (ids.includes(String(id))) return false;
    try {
      localStorage.setItem(key, [...ids, id].join(','));
    } catch {
      // The storage is full: better told twice than not at all.
    }
    return true;
  },

  remove(id: number | string): void {
    const others = read().filter(other => other !== String(id));
    if (others.length > 0) localStorage.setItem(key, others.join(','));
    else localStorage.removeItem(key);
  },

  clear(): void {
    localStorage.removeItem(key);
  },
};
