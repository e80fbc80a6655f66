import type { Material, UserMaterialRecord } from '@/apis/service/records';
import type { MaterialData } from '@/data/materials';
import type { Look } from '@/store/saved';

/** The signed-in user's keyframe materials. Changes show at once; a fetch that begins after them is the authority. */
export interface MaterialStore {
  /** The part of them that was fetched last. */
  materials: Material[];
  /** Each one that is known of, whatever part the library looks at. */
  allMaterials: Material[];
  addMaterial(material: Material): void;
  /** Replaces the lists, unless told which. `asked` is the moment before the service was asked for them. */
  setMaterialsFromApi(records: readonly UserMaterialRecord[], asked?: number, looks?: readonly Look[]): void;
  /** Completes when the service has answered, at once when no material has the id. */
  updateMaterial(id: string, changes: Pick<MaterialData, 'objects' | 'timeline'>): Promise<void>;
  /** Fetch the list again afterwards: another page of it may move up. */
  deleteMaterial(ids: readonly string[]): Promise<void>;
  /** Renames it. An empty `backGround` clears the picture. */
  attributeMaterial(id: string, name: string, backGround?: ''): Promise<void>;
  /** Also one that the last list did not hold. */
  getMaterial(id: string): Material | undefined;
  isDeleted(id: string): boolean;
  /** Whether the service has its shapes as they are shown. */
  isSaved(id: string): boolean;
  /** Asks the service first for what another computer may have saved. Fails when nobody knows the material. */
  findMaterial(id: string): Promise<Material>;
  /** The text of an export file; null when no material has the id. */
  exportMaterial(id: string): string | null;
  /** Saves an exported material as a new one of a user; null when the text holds none. */
  importMaterial(text: string, userId: string): Promise<Material | null>;
  /** Saves a copy on the service: fetch the list again afterwards. */
  duplicateMaterial(id: string): Promise<Material | null>;
  /** For signing out. */
  clear(): void;
}
