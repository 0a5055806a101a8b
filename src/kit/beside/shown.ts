/** What lies above the app's page; the phone's back key closes it first. */
export const shown: { close?: () => void } = {};
