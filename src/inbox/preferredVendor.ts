import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';

/** An app of another maker in which colleagues write to and call each other. */
export interface MessagingVendor {
  vendor_id: number;
  vendor_name: string;
  vendor_key: string;
  /** "message, call" */
  available_actions: string;
  mobile_vendor_ind: number;
  /** 1: for those who have not chosen another */
  def_inbox_vendor_ind: number;
}

/** The user's own, with what its button offers: "message", "call". */
export interface PreferredVendor extends MessagingVendor {
  filtered_actions: string[];
}

export const readVendors = listOf(
  recordReader<MessagingVendor>({
    vendor_id: numberOf,
    vendor_name: textOf,
    vendor_key: textOf,
    available_actions: textOf,
    mobile_vendor_ind: numberOf,
    def_inbox_vendor_ind: numberOf,
  }),
);
