import './settings'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import '@/client/core/ui/theme.css'
import GalleryPage from './GalleryPage.vue'

createApp(GalleryPage).use(createPinia()).mount('#app')
