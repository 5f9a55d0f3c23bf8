/** The site's monitoring agent, if its script has been put on the start page. */
interface MonitoringAgent {
  noticeError(error: Error, attributes: Record<string, string>): void;
  /** Accompanies every later notice. */
  setCustomAttribute(name: string, value: string): void;
  addTraceEvent(event: { name: string; start: number; origin: string }): void;
}

declare global {
  interface Window {
    DAXELMonitoring?: MonitoringAgent;
  }
}

/** The one way to the monitoring agent. Without an agent nothing happens. */
export const monitoring: MonitoringAgent = {
  noticeError: (error, attributes) => window.DAXELMonitoring?.noticeError(error, attributes),
  setCustomAttribute: (name, value) => window.DAXELMonitoring?.setCustomAttribute(name, value),
  addTraceEvent: event => window.DAXELMonitoring?.addTraceEvent(event),
};

/**
 * An error's text without what it may quote: a reply that couldn't be read, an address with a session's key.
 * Names of fields and functions stay.
 */
export function withoutData(text: string): string {
  return text.replace(/"[\s\S]*"/g, '"…"').replace(/\?[\w%.~+-]+=\S*/g, '?…');
}
