import '../core/ui/theme.css'
