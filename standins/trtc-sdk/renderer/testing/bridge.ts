/*
 * Preload script that offers the renderers to the page as a global, for the test's page script to
 * use.
 */
import { contextBridge } from 'electron'
import * as renderers from '../index'

contextBridge.exposeInMainWorld('renderers', renderers)
