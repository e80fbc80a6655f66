/*
 * Spanish texts for an update from the search through the download to the restart, and for its
 * failures.
 */
import type { Resources } from '../shape';

/**
 * The signs around the values belong to the texts: a progress of 40 gives "Descargando… (40%)",
 * and the titles put their own "v" before the version, so the values come without either.
 */
export const update: Resources['update'] = {
  downloadFailed: 'No se pudo descargar',
  unavailable: 'Actualización no disponible',
  envUnsupported: 'Este entorno no admite actualizaciones automáticas',
  checkFailed: 'No se pudieron buscar actualizaciones',
  readyTitle: 'Actualización lista',
  readyTitleWithVersion: 'Actualización lista (v{{version}})',
  readyDescription: 'Se descargó la versión {{version}}. Reiniciá la aplicación para terminar de instalarla.',
  restartNow: 'Reiniciar ahora',
  later: 'Más tarde',
  downloadingTitle: 'Descargando actualización…',
  downloadingWithProgress: 'Descargando… ({{progress}}%)',
  versionLabel: 'Versión {{version}}',
  availableTitle: 'Hay una versión nueva',
  availableWithVersion: 'Hay una versión nueva (v{{version}})',
  downloadUpdate: 'Descargar',
  dismiss: 'Descartar',
  checking: 'Buscando…',
  checkForUpdates: 'Buscar actualizaciones',
};
