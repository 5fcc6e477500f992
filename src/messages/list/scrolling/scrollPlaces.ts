/*
 * Keeps the places of one user at a time in memory, read from the tab's storage on first use and
 * written back whole after each change. Each access goes through placesOfUser, which picks the map
 * by the current user's id.
 */
import { getClient } from "../../../app/client/clientState.ts";
import { tabStorage } from "../../../app/storage/quietStorage.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import type { RowOffset, ScrollPlace } from "./rowElements.ts";

const KEY_PREFIX = "wyndlark.place.";

let loaded: { key: string; places: Map<string, ScrollPlace> } | undefined;

/** Where the user left each chat, for as long as the tab lives. A chat left at its latest message has no place. */
export const scrollPlaces = {
  get: (roomId: string): ScrollPlace | undefined => placesOfUser().places.get(roomId),

  set(roomId: string, place: ScrollPlace): void {
    placesOfUser().places.set(roomId, place);
    save();
  },

  delete(roomId: string): void {
    // Nothing is written when the chat had no place.
    if (placesOfUser().places.delete(roomId)) save();
  },
};

export function forgetScrollPlaces(): void {
  // The copy in memory must go too, or the next save would bring the forgotten places back. The
  // stored ones go for every user.
  loaded = undefined;
  tabStorage.remove(...tabStorage.keys().filter((key) => key.startsWith(KEY_PREFIX)));
}

function placesOfUser(): NonNullable<typeof loaded> {
  const key = KEY_PREFIX + (getClient()?.getUserId() ?? "");
  // When the user changes, the old map can be dropped, since each change to it was saved at once.
  if (loaded?.key !== key) loaded = { key, places: readPlaces(tabStorage.readJSON(key)) };
  return loaded;
}

function save(): void {
  const { key, places } = placesOfUser();
  tabStorage.writeJSON(key, Object.fromEntries(places));
}

function readPlaces(stored: unknown): Map<string, ScrollPlace> {
  const places = new Map<string, ScrollPlace>();
  for (const [roomId, place] of Object.entries(isRecord(stored) ? stored : {})) {
    // Stored data may have any shape: a bad entry in others is left out alone, while a place
    // without a valid id and offset is skipped entirely.
    const others = isRecord(place) && Array.isArray(place.others) ? place.others.filter(isRowOffset) : [];
    if (isRowOffset(place)) places.set(roomId, { id: place.id, offset: place.offset, others });
  }
  return places;
}

function isRowOffset(value: unknown): value is RowOffset {
  return isRecord(value) && typeof value.id === "string" && typeof value.offset === "number";
}
