/*
 * Derives both legal page addresses from the configured web app address.
 */
import { APP_CONFIG } from "../config.ts";

export const TERMS_OF_USE_URL = `${APP_CONFIG.webAppUrl}/terms`;
export const PRIVACY_POLICY_URL = `${APP_CONFIG.webAppUrl}/privacy`;
