/** Whose a secret on this phone is. At another site the same name may be another person's. */
export function secretOwner(username = localStorage.getItem('k7r_dm_username')): string {
  const site = ['k7r_dm_site_code', 'k7r_dm_site_code_url'].map(key => localStorage.getItem(key));
  return JSON.stringify([username, ...site]);
}
