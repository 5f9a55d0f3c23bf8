/** Whom something goes to, or what it is about. */
export interface EntityToken {
  /** "PROVIDER" a clinician; "TEAM_ROLE", "TEAM", "SERVICE" whoever covers it; "ENCOUNTER" a patient's visit */
  parent_entity_name: string;
  parent_entity_id: number;
  display_name: string;
}

type Entity = Pick<EntityToken, 'parent_entity_name' | 'parent_entity_id'>;

/** A team and a person may have the same number: they are the same only when kind and id are. */
export function isSameEntity(one: Entity, other: Entity): boolean {
  return (
    one.parent_entity_name === other.parent_entity_name &&
    Number(one.parent_entity_id) === Number(other.parent_entity_id)
  );
}
