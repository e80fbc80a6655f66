import type { Material, UserMaterialRecord } from '@/apis/service/records';
import type { MaterialData } from '@/data/materials';

/** The signed-in user's keyframe materials. Changes show at once; the next fetch of the user's list is the authority. */
export interface MaterialStore {
  materials: Material[];
  addMaterial(material: Material): void;
  /** Replaces the list. */
  setMaterialsFromApi(records: readonly UserMaterialRecord[]): void;
  /** Completes when the service has answered, at once when no material has the id. */
  updateMaterial(id: string, changes: Pick<MaterialData, 'objects' | 'timeline'>): Promise<void>;
  /** Only on the service: fetch the list again afterwards. */
  deleteMaterial(ids: readonly string[]): Promise<void>;
  /** Renames it. */
  attributeMaterial(id: string, name: string): Promise<void>;
  getMaterial(id: string): Material | undefined;
  /** The text of an export file; null when no material has the id. */
  exportMaterial(id: string): string | null;
  /** Adds a copy of an exported material under a new id; null when the text holds none. Nothing is sent. */
  importMaterial(text: string): Material | null;
  /** Saves a copy on the service: fetch the list again afterwards. */
  duplicateMaterial(id: string): Promise<Material | null>;
}
