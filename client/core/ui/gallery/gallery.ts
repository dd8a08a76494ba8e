import { createApp } from 'vue'
import '../theme.css'
import GalleryPage from './GalleryPage.vue'

createApp(GalleryPage).mount('#app')
